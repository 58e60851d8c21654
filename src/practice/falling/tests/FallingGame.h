#pragma once
#include "engine/Scenes.h"
#include "library/song/SingDetails.h"
#include "peers/music/Songs.h"
#include "practice/falling/game3UImanger.h"
#include "shell/MusicSelect.h"
#include "shell/SceneSwitch.h"
#include "testing/School.h"

/// Goes from the home screen into "game3" as the song page does. Null if the scene doesn't come.
inline game3UImanger *enterFallingGame(School &school, const QByteArray &score, PracticeMode::Number mode,
                                       const QString &title = "小星星")
{
    SingDetails::Opath = QString::fromUtf8(score);
    SingDetails::Musics->Title = title;
    SingDetails::SingID = 1;
    SingDetails::mode = mode;
    school.script<MusicSelect>()->startRoutine(SceneSwitch::enter("game3"));
    const auto isThere = [&] {
        return Scenes::get().isLoaded("game3") && !SceneSwitch::isBusy() && !school.script<game3UImanger>()->song()->isBusy();
    };
    return school.waitFor(isThere, 0.05) ? school.script<game3UImanger>() : nullptr;
}
