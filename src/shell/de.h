#pragma once
#include "engine/Scenes.h"
#include "shell/SceneSwitch.h"

/// The return button of a scene that stands alone: loads the home scene in place of all others.
class de : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(De)
public:
    Q_INVOKABLE static void ReturnClick() { Scenes::get().load(SceneSwitch::MainScene); }
};
