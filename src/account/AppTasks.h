#pragma once
#include "account/SeverLoad.h"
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

/// A write whose end the user is told also after `page` has been closed: `done` gets the page, or null, and the result. The
/// next user hears nothing of it.
template <class Page, class Work, class Done>
void writeBeyondPage(Page *page, const QString &what, double seconds, Work work, Done done)
{
    appTasks().runWrite(what, seconds, std::move(work),
                        [page = QPointer(page), user = SeverLoad::PianoUser.Id, done = std::move(done)](const auto &result) {
                            if (user == SeverLoad::PianoUser.Id)
                                done(page.data(), result);
                        });
}
