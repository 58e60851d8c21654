#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"
#include "works/publish/TopicChoice.h"

/// The create-work page, from which a new work is recorded. Its statics tell the editor how it was entered.
class RecordVideoWorks : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(TopicChoice *topics READ topics CONSTANT)
public:
    static constexpr const char *PageName = "RecordVideoWorks";

    /// A work with a video has been opened to be watched; false on every way into the editor.
    static inline Flag isPlayOrLuzhi;
    /// The editor was entered for a new work: leaving it without saving deletes the video. The editor takes it.
    static inline Flag DeleteVideo;

    /// The choice is shown on this page only. A work gets its topic when it is published.
    TopicChoice *topics() { return &m_topics; }
    /// Enters the editor for a new work.
    Q_INVOKABLE void AddCreation();

private:
    TopicChoice m_topics{this};
};
