#pragma once
#include "shell/EditorPages.h"

#include <QPointer>

/// The script on which static operations run their tasks. It outlives every page and scene, and is always updated.
inline SceneScript &mediaTasks()
{
    static QPointer<SceneScript> script;
    if (!script) {
        script = new SceneScript(EditorPages::instance);
        script->setAlwaysTicks(true);
    }
    return *script;
}
