#include "practice/mole/MoleGame.h"

#include "engine/Device.h"
#include "engine/Scenes.h"
#include "practice/mole/WAMStartUI.h"
#include "practice/score/PianoTool.h"
#include "shell/EditorPages.h"
#include "shell/Interruption.h"

static const SceneEntry moleGameScene{WAMStartUI::GameScene, "Practice/MoleGameScene"};

void MoleGame::Start()
{
    Device::get().setLandscape(true);
    connect(&m_keys, &KeyInput::struck, this, &MoleGame::onKey);
    connect(&m_keys, &KeyInput::ready, this, &MoleGame::hasPianoChanged);
    connect(&m_keys, &KeyInput::lost, this, &MoleGame::onPianoLost);
    keep(Interruption::began.subscribe([this] { setPaused(!isEnded()); }));
    if (auto song = BuildBButton::read(BuildBButton::SX))
        m_song = std::move(*song);
    else
        EditorPages::IntentShow(WAMStartUI::UnreadableSong, 1.5);
    beginAfresh();
    m_keys.start();
    emit hasPianoChanged();
    setPaused(!m_keys.hasPiano() || EditorPages::isPromptShown());
}

void MoleGame::Update(double dt)
{
    if (m_isPaused)
        return;
    m_rules.advance(dt);
    publish();
}

void MoleGame::pause()
{
    if (!isEnded() && (!m_isPaused || takePiano()))
        setPaused(!m_isPaused);
}

void MoleGame::restart()
{
    if (isEnded() && takePiano())
        beginAfresh();
}

void MoleGame::Exit()
{
    if (Scenes::get().isLoaded(WAMStartUI::scene))
        Scenes::get().setShown(WAMStartUI::scene, true);
    else // the app was started with this scene
        Scenes::get().loadOnTop(WAMStartUI::scene);
    Scenes::get().unload(WAMStartUI::GameScene);
}

Routine MoleGame::loadAlone(QString name)
{
    for (QPointer<SceneLoad> load = Scenes::get().load(name); load;) {
        m_loadSlider = std::clamp(load->progress() / 0.95, 0.0, 1.0);
        emit loadSliderChanged();
        co_await nextFrame();
    }
    m_loadSlider = -1; // it has failed, or this script would have ended
    emit loadSliderChanged();
}

QString MoleGame::songName() const { return BuildBButton::chosen(); }

QString MoleGame::TimeCountDown() const
{
    const auto count = m_rules.countdown();
    if (!count)
        return {};
    return *count > 0 ? QString("游戏倒计时：%1").arg(*count) : "游戏开始";
}

MolePicture::Face MoleGame::moleFace() const
{
    const bool wasMissed =
        std::ranges::any_of(m_rules.hammers(), [this](auto seconds) { return seconds && *seconds < moleSeconds(); });
    if (wasMissed || moleSecondsLeft() < 0.8)
        return MolePicture::Cheeky;
    const bool blinks = std::fmod(moleSeconds(), 1.7) > 1.55;
    return blinks ? MolePicture::Laughing : MolePicture::Smiling;
}

void MoleGame::beginAfresh()
{
    m_rules = Mouse(m_song, std::random_device()());
    publish();
}

bool MoleGame::takePiano()
{
    m_keys.start(); // another feature may have had it meanwhile
    emit hasPianoChanged();
    if (!m_keys.hasPiano())
        emit pianoMissed();
    return m_keys.hasPiano();
}

void MoleGame::onKey(KeyStroke stroke)
{
    if (!stroke.isDown() || ToolBox::PianoTool::isBlack(stroke.key))
        return;
    m_rules.UseerInput(ToolBox::PianoTool::keyNumToRJkeyNum(stroke.key));
    publish();
}

void MoleGame::onPianoLost()
{
    emit hasPianoChanged();
    setPaused(!isEnded());
}

void MoleGame::setPaused(bool paused)
{
    if (std::exchange(m_isPaused, paused) != paused)
        emit isPausedChanged();
}

void MoleGame::publish()
{
    emit advanced();
    QVariantList ages;
    for (const auto &seconds : m_rules.hammers())
        ages += seconds ? *seconds / Mouse::HammerSeconds : -1.0;
    if (std::exchange(m_hammerAges, ages) != ages)
        emit hammerAgesChanged();
}
