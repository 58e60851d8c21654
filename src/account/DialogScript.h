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

    bool isOpen() const { return shown; }
    bool isBusy() const { return working; }
    QString error() const { return trouble; }

    Q_INVOKABLE void open() { set(true, false, {}); }
    /// Not while its work is under way: the user is to see how that ends.
    Q_INVOKABLE void close()
    {
        if (!working)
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
        shown = open;
        working = busy;
        trouble = why;
        emit changed();
    }
    bool shown = false, working = false;
    QString trouble;
};
