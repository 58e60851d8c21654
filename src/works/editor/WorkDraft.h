#pragma once
#include "works/editor/UnsavedWorks.h"
#include "works/editor/WorkVideo.h"

/// The record of the work in the editor, from the draft it came from, if any, to the one that is written.
class WorkDraft {
public:
    using Work = Drafts::Work;

    /// For the user who is signed in now, whoever that is by the time of a save.
    explicit WorkDraft(std::optional<Work> opened = {});

    const std::optional<Work> &opened() const { return m_opened; }
    const Drafts &store() const { return m_store; }
    const UnsavedWorks &unsaved() const { return m_unsaved; }

    /// The record to write, but for its keys. A new work gets its Id at the first call and keeps it, so that a second
    /// attempt takes the place of a first one that was only slow.
    Work record(const QString &title, const QString &poster, const WorkVideo &video);
    /// The same as a draft of its own: the one that was opened is left alone.
    Work copy(const QString &title, const QString &poster, const WorkVideo &video);
    /// 0 when none has been made.
    qint64 copyId() const;

private:
    Work fill(std::optional<Work> &base, const QString &title, const QString &poster, const WorkVideo &video) const;

    Drafts m_store;
    UnsavedWorks m_unsaved;
    qint64 m_userId;
    std::optional<Work> m_opened, m_base, m_copy;
};
