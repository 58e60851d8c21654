#pragma once
#include "engine/SceneScript.h"

/// The switch pages "gameSelect" and "SelectScene": each loads a game as the only scene, with the song that was opened
/// last or else with a scale.
class gameSelect : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(GameSelect)
public:
    /// "game3" or "game4"
    Q_INVOKABLE void load(const QString &scene);
};
