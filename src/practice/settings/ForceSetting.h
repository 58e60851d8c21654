#pragma once
#include "engine/SceneScript.h"

/// The box that scales the forces of all notes.
class ForceSetting : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY isOpenChanged)
    Q_PROPERTY(double Force MEMBER m_force NOTIFY forceChanged) ///< the slider, in percent
public:
    static inline int Forcevalue = 100; ///< percent; the file that it is written to is never read back

    using SceneScript::SceneScript;

    bool isOpen() const { return m_isOpen; }
    Q_INVOKABLE void open();
    Q_INVOKABLE void Sure();
    Q_INVOKABLE void Cancel() { setOpen(false); }

signals:
    void isOpenChanged();
    void forceChanged();

private:
    void setOpen(bool open);
    bool m_isOpen = false;
    double m_force = 100;
};
