#include "device/lights/Quit1.h"

#include "shell/SceneSwitch.h"

void Quit1::sure()
{
    setOpen(false);
    if (IsQuit && !std::exchange(m_leaving, true))
        startRoutine(SceneSwitch::leave(&IsReturnScreenFaderInLED));
}

void Quit1::setOpen(bool open)
{
    m_open = open;
    emit isOpenChanged();
}
