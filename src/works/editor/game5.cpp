#include "works/editor/game5.h"

#include "engine/Device.h"
#include "shell/SceneSwitch.h"

Routine game5::enter()
{
    return SceneSwitch::enter(SceneName, [] { Device::get().setLandscape(true); });
}
