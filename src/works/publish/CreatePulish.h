#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"
#include "webapi/Records.h"

/// What a long press on a work's tile offers, "CreatePulish": publishing and deleting.
class CreatePulish : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isDraft MEMBER m_isDraft NOTIFY isDraftChanged)
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(bool canRemove READ canRemove NOTIFY isDraftChanged)
    Q_PROPERTY(bool deleting READ isDeleting NOTIFY deletingChanged)
public:
    static constexpr const char *PageName = "CreatePulish";
    using CreativeCenter = QK::WebAPI::Client::CreativeCenter;

    /// The work that this page and the form act on.
    static inline UserStatic<CreativeCenter> PulishCreative;

    static void open(const CreativeCenter &work, bool isDraft);

    void Awake() override;

    /// Opens the form that publishes a draft to the square.
    Q_INVOKABLE void PulishSquare();
    Q_INVOKABLE void PublishMoments();
    /// Deletes a draft with its video, or a work on the server.
    Q_INVOKABLE void RemoveCreate();
    /// Closes the page.
    Q_INVOKABLE void RefuseClick();

    QString title() const { return m_work.HeadLine.simplified(); }
    /// False for somebody else's work.
    bool canRemove() const;
    bool isDeleting() const { return m_deleting; }

signals:
    void isDraftChanged();
    void deletingChanged();

private:
    void removeDraft();
    void removeFromServer();
    void setDeleting(bool deleting);
    void finish(const QString &message);

    const CreativeCenter m_work = PulishCreative;
    bool m_isDraft = false, m_deleting = false;
};
