#include "shell/SceneSwitch.h"

#include "engine/Device.h"
#include "engine/FrameClock.h"
#include "engine/Scenes.h"
#include "engine/Statics.h"
#include "engine/Texts.h"
#include "shell/PassSures.h"
#include "shell/ScreenFaderInOut.h"

#include <QPointer>

// Lowered also when the routine ends before its time.
struct SceneSwitch::Guard {
    Guard() { PassSures::isLoading = true; }
    ~Guard() { PassSures::isLoading = false; }
};

static SceneStatic<std::optional<bool>> landscapeBeforeTurn;

static void hideMainScene()
{
    SceneSwitch::scene = SceneSwitch::MainScene;
    Scenes::get().setShown(SceneSwitch::scene, false);
}

bool SceneSwitch::isBusy() { return PassSures::isLoading || Scenes::get().isLoaded(Overlay); }

void SceneSwitch::restoreDevice()
{
    FrameClock::get().setTimeScale(1);
    Device::get().setLandscape(landscapeBeforeTurn.take().value_or(landscape));
}

void SceneSwitch::turnUntilReturn(bool toLandscape)
{
    if (!*landscapeBeforeTurn)
        *landscapeBeforeTurn = Device::get().landscape();
    Device::get().setLandscape(toLandscape);
}

Routine SceneSwitch::enter(QString scene, std::function<void()> hidden)
{
    if (isBusy())
        co_return;
    Guard guard;
    IsScreenFaderInOut = false; // a log-out may have left it raised
    QPointer<SceneLoad> load = Scenes::get().loadOnTop(Overlay);
    while (load && !Scenes::get().isLoaded(Overlay))
        co_await nextFrame();
    if (!Scenes::get().isLoaded(Overlay)) {
        failed.raise(Texts::LoadFailedPrompt);
        co_return;
    }
    co_await nextFrame(); // the overlay covers the main scene first
    hideMainScene();
    if (hidden)
        guarded("scene switch", hidden);
    ScreenFaderInOut::ScreenName = scene;
    IsScreenFaderInOut = true;
}

Routine SceneSwitch::enterBehind(QString scene, std::function<void(double)> progress, std::function<void()> hidden,
                                 int percentPerFrame)
{
    if (isBusy())
        co_return;
    Guard guard;
    QPointer<SceneLoad> load = Scenes::get().loadOnTop(scene, true);
    for (int percent = 0; load && percent < 90;) {
        if (load->progress() * 100 > percent) {
            percent = std::min(percent + percentPerFrame, 90);
            progress(percent / 100.0);
        }
        co_await nextFrame();
    }
    if (load)
        load->allowActivation();
    for (int permille = 900; load && !Scenes::get().isLoaded(scene);) {
        progress(std::min(++permille, 1000) / 1000.0);
        co_await nextFrame();
    }
    if (!Scenes::get().isLoaded(scene)) {
        failed.raise(Texts::LoadFailedPrompt);
        co_return;
    }
    progress(1);
    hideMainScene();
    if (hidden)
        hidden();
}

Routine SceneSwitch::leave(bool *returnFlag)
{
    // Twice at most: the overlay of the way in may still be there, and go in this very frame.
    for (int attempt = 0; attempt < 2; ++attempt) {
        QPointer<SceneLoad> load = Scenes::get().loadOnTop(Overlay);
        while (load && !Scenes::get().isLoaded(Overlay))
            co_await nextFrame();
        co_await nextFrame();
        if (Scenes::get().isLoaded(Overlay))
            break;
    }
    *returnFlag = true;
}
