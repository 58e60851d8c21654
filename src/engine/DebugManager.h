#pragma once
#include <QObject>
#include <QStringList>
#include <QtQml/qqmlregistration.h>

class QJSEngine;
class QQmlEngine;

/// The on-screen list of the log. Its buttons are there once it was asked for (Ctrl+Shift+D on a desktop).
class DebugManager : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool listShown READ listShown NOTIFY changed)
    Q_PROPERTY(QStringList lines READ lines NOTIFY linesChanged)
public:
    static DebugManager &get();
    static DebugManager *create(QQmlEngine *, QJSEngine *);

    static inline bool DebugInfo = false; ///< the list is shown
    static inline int DebugCount = 0;     ///< how often Switch has opened it

    /// Opens the list, emptied but for its count, or closes it.
    static void Switch();

    bool buttonsShown() const { return m_buttons; }
    void setButtonsShown(bool on);
    bool listShown() const { return DebugInfo; }
    QStringList lines() const;

    Q_INVOKABLE void showError();
    Q_INVOKABLE void clear();
    /// Looks for new lines. False when nothing has changed.
    Q_INVOKABLE bool refresh();

signals:
    void changed();
    void linesChanged();

private:
    DebugManager() = default;
    bool m_buttons = false;
    unsigned m_seen = 0;
};
