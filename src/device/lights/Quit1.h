#pragma once
#include "engine/SceneScript.h"

/// The box that asks before the light settings are left.
class Quit1 : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isOpen MEMBER m_open NOTIFY isOpenChanged)
public:
    static inline bool IsQuit = false;                   ///< the exit button has been used: the box may leave the scene
    static inline bool IsReturnScreenFaderInLED = false; ///< "LED" wants to be left

    void open() { setOpen(true); }
    /// Leaves; stays.
    Q_INVOKABLE void sure();
    Q_INVOKABLE void reture() { setOpen(false); }

signals:
    void isOpenChanged();

private:
    void setOpen(bool open);
    bool m_open = false, m_leaving = false;
};
