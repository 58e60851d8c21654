#include "shell/ScreenFaderInOut.h"

#include "account/SeverLoad.h"
#include "device/forces/powerJZ.h"
#include "device/lights/Quit1.h"
#include "device/lights/SelectColorPanel.h"
#include "engine/Device.h"
#include "engine/Scenes.h"
#include "engine/Texts.h"
#include "library/song/SingDetails.h"
#include "practice/falling/game3UImanger.h"
#include "practice/mole/WAMStartUI.h"
#include "practice/staff/UIManger.h"
#include "practice/staff/game4Manger.h"
#include "shell/SceneSwitch.h"
#include "works/editor/game5.h"
#include "works/editor/game5Uimanger.h"

static const SceneEntry overlayScene{SceneSwitch::Overlay, "Shell/ProcessAnimation"};

// In seconds
static constexpr double LongestStaffWait = 30; // after it the play screen will never be ready
static constexpr double LongestOrderWait = 10; // after it whoever brought the overlay is gone

ScreenFaderInOut::ScreenFaderInOut(QObject *parent) : SceneScript(parent) { setKeepsRealTime(true); }

void ScreenFaderInOut::Start() { startRoutine(loadAsync()); }

void ScreenFaderInOut::Update(double dt)
{
    if (std::exchange(SingDetails::IsScreenFaderInOut, false) && !m_loading)
        startRoutine(LoadingScene(ScreenName));
    if (!m_loading && !m_returning && (m_orderWait += dt) > LongestOrderWait)
        Scenes::get().unload(SceneSwitch::Overlay);
    if (!IsGame4 || m_returning)
        return;
    if (game4Manger::isLoadOver.take())
        Scenes::get().unload(SceneSwitch::Overlay);
    else if ((m_staffWait += dt) > LongestStaffWait)
        fail(ScreenName);
}

void ScreenFaderInOut::setSlider(int permille)
{
    m_slider = permille;
    emit loadSliderChanged();
}

Routine ScreenFaderInOut::loadAsync()
{
    for (setSlider(0); m_slider < 900; setSlider(m_slider + 50))
        co_await nextFrame();
    for (;;) {
        if (takeReturnFlags() && !m_returning) {
            m_returning = true;
            invokeLater(3, [this] { OnDestroys(); });
        }
        if (m_slider < 1000)
            setSlider(m_slider + 1);
        co_await nextFrame();
    }
}

Routine ScreenFaderInOut::LoadingScene(QString scene)
{
    m_loading = true;
    Device::get().setFullScreen(true);
    game4Manger::isLoadOver.take(); // of an earlier run
    QPointer<SceneLoad> load = Scenes::get().loadOnTop(scene, true);
    int showProgress = 0;
    while (load && load->progress() < 0.9) {
        showProgress = int(load->progress() * 100);
        co_await nextFrame();
    }
    for (; load && showProgress < 100; ++showProgress)
        co_await nextFrame();
    if (load)
        co_await seconds(2);
    if (load)
        load->allowActivation();
    while (load && !Scenes::get().isLoaded(scene))
        co_await nextFrame();
    if (!Scenes::get().isLoaded(scene))
        fail(scene);
    else if (scene == UIManger::SceneName)
        IsGame4 = true;
    else if (!takeReturnFlags()) // left already?
        Scenes::get().unload(SceneSwitch::Overlay);
    else
        OnDestroys();
}

Routine ScreenFaderInOut::LoadingSceneShuPing(const QString &scene)
{
    return SceneSwitch::enterBehind(
        scene, [](double) {}, [] { Scenes::get().unload("ProcessAnimationShuPing"); });
}

bool ScreenFaderInOut::takeReturnFlags()
{
    const std::pair<const char *, bool *> flags[] = {
        {UIManger::SceneName, &UIManger::IsReturnScreenFaderInOutShuPing},
        {game3UImanger::SceneName, &game3UImanger::IsReturnScreenFaderInGame3},
        {SelectColorPanel::SceneName, &Quit1::IsReturnScreenFaderInLED},
        {powerJZ::SceneName, &powerJZ::IsReturnScreenFaderInpowerJZ},
        {WAMStartUI::scene, &WAMStartUI::IsReturnScreenFaderInMouse},
        {game5::SceneName, &game5Uimanger::IsReturnScreenFaderInGame5},
    };
    bool any = false;
    for (auto [scene, flag] : flags)
        if (std::exchange(*flag, false) && Scenes::get().isLoaded(scene)) {
            comeBack(scene);
            any = true;
        }
    return any;
}

void ScreenFaderInOut::comeBack(const QString &scene)
{
    if (scene != WAMStartUI::scene)
        Device::get().setFullScreen(false);
    Scenes::get().unload(scene);
    if (scene != powerJZ::SceneName)
        Scenes::get().freeUnused();
    SceneSwitch::returned.raise();
}

void ScreenFaderInOut::fail(const QString &scene)
{
    comeBack(scene);
    OnDestroys();
    SceneSwitch::failed.raise(Texts::LoadFailedPrompt);
}

void ScreenFaderInOut::OnDestroys()
{
    SceneSwitch::restoreDevice();
    Scenes::get().setShown(SingDetails::scene, true);
    if (Scenes::get().loaded().size() == 1) // the sub-scene was loaded alone: there is nothing to come back to
        Scenes::get().load(SeverLoad::SceneName);
    else
        Scenes::get().unload(SceneSwitch::Overlay);
}
