#pragma once
#include "engine/SceneScript.h"

/// What the scripts of the account's dialogs share: open or not, busy, and why it didn't work.
class DialogScript : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("base of the account's dialogs")
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY changed)
    Q_PROPERTY(bool busy READ isBusy NOTIFY changed)
    Q_PROPERTY(QString error READ error NOTIFY changed)
public:
    using SceneScript::SceneScript;

    bool isOpen() const { return m_shown; }
    bool isBusy() const { return m_working; }
    QString error() const { return m_trouble; }

    Q_INVOKABLE void open() { set(true, false, {}); }
    /// Not while its work is under way: the user is to see how that ends.
    Q_INVOKABLE void close()
    {
        if (!m_working)
            set(false, false, {});
    }

signals:
    void changed();

protected:
    void begin() { set(true, true, {}); }
    void fail(const QString &why) { set(true, false, why); }
    void finish() { set(false, false, {}); }

private:
    void set(bool open, bool busy, const QString &why)
    {
        m_shown = open;
        m_working = busy;
        m_trouble = why;
        emit changed();
    }
    bool m_shown = false, m_working = false;
    QString m_trouble;
};
