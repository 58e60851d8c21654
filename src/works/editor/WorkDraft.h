#pragma once
#include "works/editor/Drafts.h"
#include "works/editor/WorkVideo.h"

/// The record of the work in the editor, from the draft it came from, if any, to the one that is written.
class WorkDraft {
public:
    using Work = Drafts::Work;

    /// For the user who is signed in now, whoever that is by the time of a save.
    explicit WorkDraft(std::optional<Work> opened = {});

    const std::optional<Work> &opened() const { return m_opened; }
    const Drafts &store() const { return m_store; }

    /// The record to write, but for its keys. A new work gets its Id at the first call and keeps it, so that a second
    /// attempt takes the place of a first one that was only slow.
    Work record(const QString &title, const QString &poster, const WorkVideo &video);
    /// From now on the work is a new one, and the draft that it came from is left alone.
    void detach();

private:
    Drafts m_store;
    qint64 m_userId;
    std::optional<Work> m_opened, m_base;
};
