#include "device/AutoPlayer.h"

#include "base/Pool.h"
#include "engine/Texts.h"
#include "piano/PianoGateway.h"

using QK::Piano::Communication::Manager::Piano_Play;
using QK::Piano::Communication::Manager::PianoGateway;
using QK::Piano::Communication::Models::PlayKey;

namespace {
constexpr int AutoPlayPatienceMs = 6000; // without any progress; longer than the handle waits for the mode
constexpr int EndPatienceMs = 3000;
constexpr int LastAnswerAfterMs = 1000; // a piano may answer several seeks at once
constexpr int ReissueEveryMs = 1000;
constexpr int ReissuesForAStart = 3; // then it starts without the keys that the piano doesn't take
constexpr int ReissueLeadMs = 100;   // what is due sooner would come too late
constexpr size_t KeysAheadOfStart = 200;
constexpr size_t MostKeys = 1 << 16;       // ids have 16 bits
constexpr uint32_t KeyTimeLimit = 1 << 24; // and times 24

bool canBeSent(const AutoPlayer::Keys &keys)
{
    return !keys.empty() && keys.size() <= MostKeys && keys.back().Time < KeyTimeLimit;
}
}

AutoPlayer::AutoPlayer(QObject *parent) : QObject(parent)
{
    m_patience.setSingleShot(true);
    connect(&m_patience, &QTimer::timeout, this, &AutoPlayer::onOverdue);
    m_reissue.setInterval(ReissueEveryMs);
    connect(&m_reissue, &QTimer::timeout, this, &AutoPlayer::sendMissing);
    for (auto *event : {&Piano_Play::PlayStartOK, &Piano_Play::PlayContiuneOK, &Piano_Play::PlaySeekOK})
        m_events.push_back(event->subscribe([this] { post([this, when = Clock::now()] { onConfirmed(when); }); }));
    m_events.push_back(Piano_Play::PlayKeySaveOK.subscribe([this](uint16_t id) {
        if (id >= m_keysStored)
            m_keysStored = id + 1;
    }));
    m_events.push_back(Piano_Play::PlayKeyExecOK.subscribe(
        [this](uint16_t id) { post([this, id, when = Clock::now()] { onSounded(id, when); }); }));
    m_events.push_back(Piano_Play::PlayReadyOK.subscribe([this] { post([this] { startIfKeysAreThere(); }); }));
    m_events.push_back(Piano_Play::PlayCompleted.subscribe([this] { post([this] { onCompleted(); }); }));
}

AutoPlayer::~AutoPlayer()
{
    m_events.clear();
    release();
}

void AutoPlayer::load(Keys keys)
{
    release();
    m_keys = std::move(keys);
    std::ranges::stable_sort(m_keys, {}, &PlayKey::Time);
    m_positionMs = m_durationMs = m_endMs = 0;
    for (size_t i = 0; i < m_keys.size(); ++i) {
        m_keys[i].Id = uint16_t(i);
        m_durationMs = std::max(m_durationMs, m_keys[i].Time + m_keys[i].Length);
    }
    if (canBeSent(m_keys))
        takePiano();
}

bool AutoPlayer::takePiano()
{
    return m_piano.isHeld()
           || m_piano.request(
               PianoHandle::WorkMode::AutoPlay, [this] { send(); },
               [this](PianoHandle::Loss why) {
                   release();
                   emit lost(why);
               });
}

void AutoPlayer::send()
{
    m_keysStored = 0;
    m_unconfirmed = 0;
    Piano_Play::UpdatePlayKeys(m_keys);
    m_sending = std::make_shared<Sending>();
    runSending([] { Piano_Play::SendPlayKeys(); });
    m_reissue.start();
}

void AutoPlayer::runSending(std::function<void()> call)
{
    static base::TaskQueue sender; // one for all players, so that a song never overtakes the one after it
    m_sending->isUnderWay = true;
    sender.run([call = std::move(call), sending = m_sending] {
        try {
            if (sending->isWanted)
                call();
        } catch (const std::logic_error &) { // the song was dropped a moment ago
        }
        sending->isUnderWay = false;
    });
}

// What the piano has not confirmed goes again, also while it plays, unless it would sound late.
void AutoPlayer::sendMissing()
{
    const bool waitsForKeys = m_state == State::Starting && !m_isStartSent;
    if (m_sending->isUnderWay || (!waitsForKeys && m_state != State::Playing))
        return;
    const double fromMs = waitsForKeys ? m_positionMs : positionMs() + m_halfTripMs + ReissueLeadMs;
    runSending([fromMs] { Piano_Play::PlayKeyReissue(uint32_t(fromMs)); });
    if (waitsForKeys && ++m_reissues == ReissuesForAStart)
        startIfKeysAreThere();
}

void AutoPlayer::play(uint32_t fromMs, uint32_t endMs) { begin(fromMs, endMs, false); }

void AutoPlayer::prepare(uint32_t fromMs) { begin(fromMs, 0, true); }

void AutoPlayer::begin(uint32_t fromMs, uint32_t endMs, bool onlyPrepares)
{
    stop();
    m_onlyPrepares = onlyPrepares;
    m_positionMs = fromMs;
    m_endMs = endMs;
    if (!canBeSent(m_keys))
        return refuse(m_keys.empty() ? "没有可以播放的音符" : "曲子太长，钢琴无法播放");
    if (!takePiano())
        return refuse(Texts::NoPiano);
    m_state = State::Starting;
    m_reissues = 0;
    startIfKeysAreThere();
}

bool AutoPlayer::areKeysThere(double fromMs) const
{
    const size_t first = std::ranges::lower_bound(m_keys, fromMs, {}, &PlayKey::Time) - m_keys.begin();
    const size_t needed = std::min({first + KeysAheadOfStart, m_keys.size(), size_t(PianoGateway::CACHESIZE)});
    return m_keysStored >= needed && (m_reissues >= ReissuesForAStart || !Piano_Play::AreMissing(first, needed));
}

void AutoPlayer::startIfKeysAreThere()
{
    if (m_state != State::Starting || m_isStartSent)
        return;
    m_patience.start(AutoPlayPatienceMs);
    if (!m_piano.isReady() || !areKeysThere(m_positionMs))
        return;
    if (m_onlyPrepares) {
        halt(State::Paused);
        return post([this, request = m_request] {
            if (request == m_request)
                emit prepared();
        });
    }
    awaitConfirmation();
    try {
        Piano_Play::PlayStart(uint32_t(m_positionMs), endMs());
        m_isStartSent = true;
    } catch (const std::logic_error &) { // not ready after all, or the link has just ended: PlayReadyOK or the loss follows
        --m_unconfirmed;
    }
}

// Called before the piano is asked: its first keys may sound while that is still being sent.
void AutoPlayer::awaitConfirmation()
{
    ++m_unconfirmed;
    m_state = State::Starting;
    m_since = Clock::now();
    m_answered.reset();
    m_patience.start(AutoPlayPatienceMs);
}

void AutoPlayer::onOverdue()
{
    if (m_state == State::Playing) // the song has ended, though the piano doesn't say so
        return onCompleted();
    if (m_answered) {
        m_unconfirmed = 1;
        return onConfirmed(*m_answered);
    }
    release();
    emit refused("钢琴没有响应，请重试");
}

void AutoPlayer::onConfirmed(Clock::time_point when)
{
    if (m_unconfirmed == 0)
        return;
    --m_unconfirmed;
    if (m_state != State::Starting || !m_isStartSent)
        return;
    if (m_unconfirmed > 0) {
        m_answered = when;
        return m_patience.start(LastAnswerAfterMs);
    }
    const auto halfTrip = (when - m_since) / 2; // that is when the piano began
    m_halfTripMs = std::chrono::duration<double, std::milli>(halfTrip).count();
    m_since += halfTrip;
    m_state = State::Playing;
    const double leftMs = std::max(endMs() - positionMs(), 0.0);
    m_patience.start(int(leftMs + 2 * m_halfTripMs) + EndPatienceMs);
    emit started(positionMs());
}

// A key that sounds tells that the piano has begun, and when, though its answer is lost.
void AutoPlayer::onSounded(uint16_t id, Clock::time_point when)
{
    if (m_state != State::Starting || !m_isStartSent || m_answered || id >= m_keys.size() || m_keys[id].Time < m_positionMs)
        return;
    const std::chrono::duration<double, std::milli> played(m_keys[id].Time - m_positionMs);
    const auto began = when - std::chrono::duration_cast<Clock::duration>(played);
    if (began < m_since) // it is from before a seek
        return;
    m_answered = began;
    m_patience.start(LastAnswerAfterMs);
}

void AutoPlayer::onCompleted()
{
    if (m_state != State::Playing)
        return;
    halt(State::Stopped);
    m_isStartSent = false;
    m_positionMs = endMs();
    emit finished();
}

void AutoPlayer::pause()
{
    if (m_state != State::Starting && m_state != State::Playing)
        return;
    if (m_isStartSent && m_piano.isReady())
        Piano_Play::PlayPause();
    halt(State::Paused);
}

void AutoPlayer::resume()
{
    if (m_state == State::Starting || m_state == State::Playing)
        return;
    if (!m_isStartSent || !m_piano.isReady())
        return play(uint32_t(m_positionMs), m_endMs);
    awaitConfirmation();
    Piano_Play::PlayContiune();
}

void AutoPlayer::seek(uint32_t timeMs)
{
    m_positionMs = timeMs;
    if (!m_isStartSent || !m_piano.isReady())
        return;
    if (!areKeysThere(timeMs)) {
        if (m_state != State::Paused)
            return play(timeMs, m_endMs);
        stop();
        m_state = State::Paused;
        return;
    }
    if (m_state == State::Paused)
        ++m_unconfirmed;
    else
        awaitConfirmation();
    Piano_Play::PlaySeek(timeMs);
}

void AutoPlayer::stop()
{
    if (std::exchange(m_isStartSent, false) && m_piano.isReady())
        Piano_Play::PlayStop();
    halt(State::Stopped);
}

void AutoPlayer::release()
{
    m_isStartSent = false;
    halt(State::Stopped);
    m_reissue.stop();
    if (m_sending)
        m_sending->isWanted = false;
    m_piano.release();
}

void AutoPlayer::halt(State state)
{
    m_positionMs = positionMs();
    m_state = state;
    m_answered.reset();
    m_patience.stop();
    ++m_request;
}

void AutoPlayer::refuse(const QString &message)
{
    post([this, message, request = m_request] {
        if (request == m_request)
            emit refused(message);
    });
}

double AutoPlayer::positionMs() const
{
    const std::chrono::duration<double, std::milli> running = Clock::now() - m_since;
    return m_state == State::Playing ? m_positionMs + running.count() : m_positionMs;
}
