#pragma once
#include "engine/Scenes.h"
#include "library/song/SingDetails.h"
#include "practice/judge/tests/Flawless.h"
#include "practice/settings/Game4Configure.h"
#include "practice/staff/UIManger.h"
#include "shell/SceneSwitch.h"
#include "testing/School.h"

/// A pupil at the piano with the staff play screen open. Keys go through the stand-in piano and the link, stamped by the
/// test's clock, so they are on time however busy the machine is.
class MusicStand : public School {
public:
    static constexpr qint64 SongId = 1;

    explicit MusicStand(QSize screen = {720, 1280}) : MusicStand(Options{.screen = screen}) {}
    explicit MusicStand(Options options) : School(std::move(options)) { Game4Configure::oldSetProperty = {}; }

    static void chooseSong(int mode, const std::string &musicXml)
    {
        SingDetails::mode = mode;
        SingDetails::Opath = QString::fromStdString(musicXml);
        SingDetails::Musics->Id = SingDetails::SingID = SongId;
    }
    /// Without the overlay. With a piano, returns when its keys are heard.
    bool open(int mode, const std::string &musicXml = etudeXml())
    {
        chooseSong(mode, musicXml);
        Scenes::get().unload("game4");
        Scenes::get().setShown(SceneSwitch::MainScene, false);
        Scenes::get().loadOnTop("game4");
        if (!waitFor(
                [] { return UIManger::LocalObject && UIManger::LocalObject->builder()->load()->state() != LoadState::Loading; }))
            return false;
        return !PianoHandle::isConnected() || mode == SingDetails::GradedHomework || waitForKeys();
    }
    bool waitForKeys()
    {
        const bool heard = waitFor([this] { return UIManger::LocalObject && ui().hearsKeys(); });
        m_pianoStartMs = nowMs() - pianoAheadMs;
        return heard;
    }

    UIManger &ui() { return *UIManger::LocalObject; }
    const Chart &chart() { return ui().run().chart; }
    const Performance &performance() { return ui().run().performance; }
    double time() { return ui().run().playhead.time(); }

    /// The strokes, counted from `delaySeconds` after now, between frames of this length.
    void play(const std::vector<Stroke> &strokes, double delaySeconds = 0, double frameSeconds = 0.04)
    {
        playBetween([&] { frame(frameSeconds); }, strokes, delaySeconds);
    }
    void playBetween(const std::function<void()> &makeFrame, const std::vector<Stroke> &strokes, double delaySeconds)
    {
        const double startMs = nowMs() + delaySeconds * 1000;
        for (auto next = strokes.begin(); next != strokes.end(); makeFrame())
            for (; next != strokes.end() && startMs + next->timeMs <= nowMs(); ++next)
                strikeAt(startMs + next->timeMs, next->key, next->force);
    }
    /// Returns when the app has been told, without a frame.
    void strike(int key, int force) { strikeAt(nowMs(), key, force); }
    /// Presses play and plays after the countdown, or starts with the first key where there is none.
    void perform(const std::vector<Stroke> &strokes)
    {
        if (!ui().run().playhead.waitsForKeys())
            tap("播放");
        play(strokes, ui().countdown());
    }

    double pianoAheadMs = 0; ///< how long the piano has reported to another feature when the screen opens

private:
    static double nowMs() { return FrameClock::get().realNow() * 1000; }
    void strikeAt(double ms, int key, int force)
    {
        piano().pressStamped(uint32_t(std::lround(ms - m_pianoStartMs)), uint8_t(key), uint16_t(force));
        for (QDeadlineTimer patience(120000); ui().lights()->isPressed(key) != (force > 0) && !patience.hasExpired(); events())
            QThread::usleep(200);
    }

    double m_pianoStartMs = 0;
};
