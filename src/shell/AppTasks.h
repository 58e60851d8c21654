#pragma once
#include "shell/EditorPages.h"

#include <QPointer>

/// The script for tasks whose end matters also after their page is closed. It outlives every page and scene, and is always
/// updated.
inline SceneScript &appTasks()
{
    static QPointer<SceneScript> script;
    if (!script) {
        script = new SceneScript(EditorPages::instance);
        script->setAlwaysTicks(true);
    }
    return *script;
}
