#pragma once
#include "social/contacts/ServiceLoad.h"

#include <QTimer>

class QJSEngine;
class QQmlEngine;

/// A list that the messaging service holds for the signed-in user and the app keeps a copy of. It is asked for at
/// sign-in, again after a failure, and starts empty with every new user. Main thread.
class KeptList : public QObject {
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(LoadState *load READ load CONSTANT)
public:
    /// The service has answered since the user signed in, well or not.
    bool isLoaded() const { return m_answered; }
    ServiceLoad *load() { return &m_load; }
    /// For a page that shows the list: asks now if it isn't there, so that the page doesn't stay loading.
    Q_INVOKABLE void ensureLoaded();

signals:
    /// After every answer, also a failed one.
    void loaded();
    void changed();

protected:
    KeptList();
    /// Call at the end of the constructor.
    void startAnew();
    /// After an event has added, changed or removed an entry.
    void noteChange(bool empty);

    virtual void ask() = 0;
    virtual void clear() = 0;

    ServiceLoad m_load{this, [this] { ask(); }};

private:
    bool m_answered = false;
    QTimer m_retry;
    base::Subscription m_userChanged;
};
