#include "practice/autoplay/game4_Play.h"

#include "base/Debugger.h"
#include "practice/settings/Game4Configure.h"

using QK::Piano::Communication::Manager::Piano_Play;

game4_Play::game4_Play(QObject *parent) : QObject(parent)
{
    connect(&m_player, &AutoPlayer::started, this, [this] { emit started(time()); });
    connect(&m_player, &AutoPlayer::finished, this, &game4_Play::finished);
    connect(&m_player, &AutoPlayer::refused, this, &game4_Play::refused);
    connect(&m_player, &AutoPlayer::lost, this, &game4_Play::lost);
    callback_Init();
}

void game4_Play::callback_Init()
{
    const auto log = [this](base::Event<> &event, const char *line) {
        m_logging.push_back(event.subscribe([line] { Debugger::needLog(line); }));
    };
    log(Piano_Play::PlayReadyOK, "收到播放准备好回调");
    log(Piano_Play::PlayKeyClearOK, "收到播放清空回调");
    log(Piano_Play::PlayStartOK, "收到播放开始回调");
    log(Piano_Play::PlayCompleted, "收到播放完成回调");
    log(Piano_Play::PlayStopOK, "收到播放暂停回调");
    m_logging.push_back(
        Piano_Play::PlayKeyExecOK.subscribe([](uint16_t id) { Debugger::needLog("收到播放执行回调" + std::to_string(id)); }));
}

void game4_Play::setScore(const score::Score *score)
{
    Play_Stop();
    m_score = score;
    StarTime = 0;
}

std::vector<score::TimedKey> game4_Play::keysInForce() const
{
    const SetProperty &settings = Game4Configure::oldSetProperty;
    if (!m_playedKeys)
        return m_score ? keyList(*m_score, settings, Game4Configure::forceInputs()) : std::vector<score::TimedKey>();
    std::vector<score::TimedKey> keys;
    for (const PlayedKey &played : *m_playedKeys)
        if (played.key >= score::LowestKey && played.key <= score::PedalKey && settings.autoPlaysStaff(played.isUp))
            keys.push_back(score::timedKey(score::quartersToMs(played.time, settings.bpm), played.key, played.force,
                                           score::quartersToMs(played.timeLength, settings.bpm)));
    return keys;
}

void game4_Play::loadIfChanged()
{
    std::vector<score::TimedKey> wanted = keysInForce();
    m_bpm = Game4Configure::oldSetProperty.bpm;
    if (wanted == m_loaded && m_player.holdsPiano())
        return;
    m_loaded = std::move(wanted);
    AutoPlayer::Keys keys;
    for (const score::TimedKey &key : m_loaded)
        keys.emplace_back(0, uint32_t(std::min(key.timeMs, score::KeyTimeLimitMs)), key.key, key.force, key.lengthMs);
    m_player.load(std::move(keys));
}

void game4_Play::Play_Init()
{
    if (PianoHandle::isConnected())
        loadIfChanged();
}

void game4_Play::Play_Start(std::optional<double> endTime)
{
    loadIfChanged();
    m_player.play(msOf(StarTime), endTime ? std::max(1u, msOf(*endTime)) : 0);
}

void game4_Play::TimeLineSet(int index)
{
    if (m_score && index >= 0 && index < int(m_score->noteArray.size()))
        m_player.seek(msOf(m_score->noteArray[index].time));
}

uint32_t game4_Play::msOf(double time) const
{
    return uint32_t(std::clamp<double>(score::quartersToMs(time, m_bpm), 0, score::KeyTimeLimitMs));
}
