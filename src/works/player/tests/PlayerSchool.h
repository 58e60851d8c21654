#pragma once
#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "shell/EditorPages.h"
#include "testing/TestWork.h"
#include "works/player/PlayViode.h"
#include "works/player/UseExtendedSlider.h"

/// A school whose pupil watches works.
struct PlayerSchool : School {
    using School::School;
    using HttpApi = QK::WebAPI::Client::HttpApi;
    using Work = QK::WebAPI::Client::CreativeCenter;
    using Trouble = server::WebServer::Trouble;

    /// The sample accounts are numbered in a row, and the pupil is the third.
    static qint64 sampleUser(int number) { return SeverLoad::PianoUser.Id - 3 + number; }

    /// What the square knows of a work.
    static SquareItems rowOf(const Work &work)
    {
        SquareItems row;
        row.CreativeCenter.Id = work.Id;
        row.CreativeCenter.HeadLine = work.HeadLine;
        row.UserID = work.UserId;
        return row;
    }
    /// Opens the player, which doesn't say that there is no piano.
    void open(const SquareItems &row, bool recommends = false)
    {
        PlayViode::Once = 1;
        PlayViode::open(row, recommends);
    }
    void open(const Work &work) { open(rowOf(work)); }

    static WorkPlayback *playback() { return PlayViode::LocalObject->playback(); }
    static VideoPlayer *video() { return playback()->video(); }
    bool comesTo(WorkPlayback::Phase phase)
    {
        return waitInRealTime([=] { return playback()->phase() == phase; });
    }
    bool playsTo(double seconds)
    {
        return waitInRealTime([=] { return video()->movingSeconds() >= seconds; });
    }
    void watch(int milliseconds)
    {
        waitInRealTime([] { return false; }, milliseconds);
    }
    /// Taps at once. Pupil::tap waits for the screen to rest, while a video runs on.
    bool touch(const QString &words)
    {
        if (!script<UseExtendedSlider>()->property("barShown").toBool()) {
            tap(find("workScreen")->mapToScene({20, 20}));
            run(0.2);
        }
        QQuickItem *item = find(words);
        if (item)
            tap(middleOf(item));
        return item;
    }
    /// The text of the app's prompt, once there is one; it is closed.
    QString prompt()
    {
        if (!waitFor([] { return EditorPages::instance->shown().contains("ProtmptPage"); }))
            return "no prompt";
        const QString said = EditorPages::instance->prompt();
        EditorPages::HintHide2();
        run(0.4);
        return said;
    }
};
