#pragma once
#include "account/SeverLoad.h"
#include "engine/SceneScript.h"
#include "messaging/IMSDK.h"
#include "shell/EditorPages.h"

/// The script of a page that asks the messaging service to change something. Nothing counts as done before the service
/// has agreed.
class ServiceScript : public SceneScript {
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(bool busy READ isBusy NOTIFY busyChanged)
public:
    ServiceScript()
    {
        keep(SeverLoad::userChanged.subscribe([this] { emit finished(); }));
    }

    bool isBusy() const { return m_busy; }
    void onDestroy() override { m_ended = true; }

signals:
    void busyChanged();
    /// The page has done its job, or its subject or its user is gone: it closes.
    void finished();

protected:
    void setBusy(bool busy)
    {
        m_busy = busy;
        emit busyChanged();
    }
    /// Takes the answer to a request, and is busy until it comes. A failure is told even if the page has closed meanwhile.
    template <class T = im::Nothing> im::Then<T> whenDone(std::function<void()> succeeded, std::function<void()> failed = {})
    {
        setBusy(true);
        return {&IMSDK::get(), [self = QPointer(this), succeeded, failed](const im::Answer<T> &answer) {
                    if (!answer)
                        EditorPages::OnProtmptPageShow(IMSDK::explain(answer));
                    if (!self || self->m_ended)
                        return;
                    self->setBusy(false);
                    if (const auto &next = answer ? succeeded : failed)
                        next();
                }};
    }
    static void sayDone(const QString &text) { EditorPages::IntentShow(text, 1.5, "check"); }

private:
    bool m_busy = false, m_ended = false;
};
