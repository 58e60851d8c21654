// The piano as an instrument: what an app asks of it, and the keys that it plays and reports. PianoPeer.cpp has its network
// and its memory.
#include "peers/piano/PianoPeer.h"

#include <algorithm>

namespace peers {

using namespace QK::Piano::Communication::Models;

static constexpr size_t LiveSize = KeyStore::Size;

// Name and password of a Wi-Fi, each behind its length.
static bool isNetwork(const Bytes &bytes)
{
    if (bytes.empty() || bytes[0] == 0)
        return false;
    size_t password = 1 + size_t(bytes[0]);
    return password < bytes.size() && password + 1 + bytes[password] == bytes.size();
}

uint32_t PianoPeer::Timeline::now(Clock::time_point time) const
{
    auto passed = std::chrono::duration_cast<std::chrono::milliseconds>(time - since).count();
    return runs && passed > 0 ? at + uint32_t(passed) : at;
}

void PianoPeer::Timeline::set(uint32_t milliseconds, bool run)
{
    at = milliseconds;
    since = Clock::now();
    runs = run;
}

// The bass hammers are the heaviest, and no two neighbours are regulated alike.
uint16_t PianoPeer::threshold(int key) { return uint16_t(18 + (88 - key) / 3 + key * 7 % 13); }

// Requests to play or report keys count in their own mode only.
static bool countsIn(WorkModeEnum mode, ConInstructEnum type)
{
    const int code = int(type);
    const auto own = code < 144   ? WorkModeEnum::AutoPlay
                     : code < 160 ? WorkModeEnum::DirectPlay
                     : code < 192 ? WorkModeEnum::LivePlay
                                  : WorkModeEnum::Acquisition;
    return code >= 224 || mode == own;
}

void PianoPeer::handle(const Instruct &frame)
{
    Receives(frame);
    if (!countsIn(workMode, frame.InstructType()))
        return;
    std::vector<uint16_t> ids;
    std::vector<uint32_t> times;
    switch (frame.InstructType()) {
    case Type::ModelChoice: {
        if (frame.ParaData().size() != 1)
            break;
        auto mode = WorkMode(frame.ParaData()[0]);
        if ((mode >= WorkMode::Connected && mode <= WorkMode::DirectPlay) || mode == WorkMode::ConfigNetWork) {
            choose(mode);
            answer(Type::ModelChoiceOK);
        }
        break;
    }
    case Type::DelayCheck:
        if (Instruct_Ids::read(frame, ids) && !ids.empty())
            sendIds(Type::DelayCheckOK, {ids[0]});
        break;

    case Type::PlayKey: {
        std::vector<PlayKey> keys;
        if (!Instruct_PlayKeys::read(frame, keys))
            break;
        for (auto &key : keys)
            if (song.put(key))
                ids.push_back(key.Id);
        sendIds(Type::PlayKeySaveOK, ids);
        break;
    }
    case Type::PlayStart:
        if (!Instruct_Times::read(frame, times) || times.size() != 2)
            break;
        silence();
        song.seek(times[0]);
        songTime.set(times[0], true);
        songEnd = times[1];
        songOver = false;
        answer(Type::PlayStartOK);
        break;
    case Type::PlaySeek:
        if (!Instruct_Times::read(frame, times) || times.empty())
            break;
        silence();
        song.seek(times[0]);
        songTime.set(times[0], songTime.runs);
        songOver = songEnd == 0; // a song that has ended plays again from there
        answer(Type::PlaySeekOK);
        break;
    case Type::PlayPause:
        silence();
        songTime.run(false);
        answer(Type::PlayPauseOK);
        break;
    case Type::PlayContiune:
        songTime.run(true);
        answer(Type::PlayContiuneOK);
        break;
    case Type::PlayStop:
        stopSong();
        answer(Type::PlayStopOK);
        break;
    case Type::PlayKeyClear:
        stopSong();
        song.clear();
        answer(Type::PlayKeyClearOK);
        break;

    case Type::LiveKey: {
        std::vector<LiveKey> keys;
        if (!Instruct_LiveKeys::read(frame, keys))
            break;
        for (auto &key : keys)
            if (live.size() < LiveSize) {
                live.insert({key.Time, key});
                ids.push_back(key.Id);
            }
        sendIds(Type::LiveKeySaveOK, ids);
        break;
    }
    case Type::LiveStart:
        if (!Instruct_Times::read(frame, times) || times.empty())
            break;
        silence();
        liveTime.set(times[0], true);
        answer(Type::LiveStartOK);
        break;
    case Type::LiveAlignTime:
        if (!Instruct_Times::read(frame, times) || times.empty())
            break;
        liveTime.set(times[0], liveTime.runs);
        answer(Type::LiveAlignTimeOK);
        break;
    case Type::LiveStop:
        silence();
        liveTime.run(false);
        answer(Type::LiveStopOK);
        break;
    case Type::LiveKeyClear:
        silence();
        live.clear();
        answer(Type::LiveKeyClearOK);
        break;

    case Type::DirectPlayKey: {
        std::vector<Key> keys;
        if (!Instruct_Keys::read(frame, keys))
            break;
        for (auto &key : keys)
            if (key.Dynamics == 0 || key.KeyId() > 88 || key.Dynamics >= threshold(key.KeyId()))
                play({modeTime.now(), key.KeyId(), key.Dynamics, 0}, UntilReleased);
        send(Instruct_Keys(Type::DirectPlayKeyExecOK, keys));
        break;
    }

    case Type::AcquisitionStart:
        acquisitionTime.set(0, true);
        acquiredId = 0;
        acquiring = true;
        answer(Type::AcquisitionStartOK);
        break;
    case Type::AcquisitionStop:
        acquisitionTime.run(false);
        acquiring = false;
        answer(Type::AcquisitionStopOK);
        break;
    case Type::AcquisitionClear:
        acquisitionTime.set(0, acquiring);
        acquiredId = 0;
        acquired.clear();
        answer(Type::AcquisitionClearOK);
        break;
    case Type::AcquisitionAlignTime:
        send(Instruct_Times(Type::AcquisitionAlignTimeOK, std::vector{acquisitionTime.now()}));
        break;

    case Type::ConfigNetWork: {
        const Bytes &bytes = frame.ParaData();
        if (!isNetwork(bytes))
            break;
        auto joined = stored;
        joined.network.assign(bytes.begin() + 1, bytes.begin() + 1 + bytes[0]);
        if (store(joined))
            answer(Type::ConfigNetWorkOK);
        break;
    }
    case Type::UpdateRom: {
        auto updated = stored;
        updated.firmware = {firmware[0], uint8_t(firmware[1] + 1)};
        if (!frame.ParaData().empty() && store(updated))
            answer(Type::UpdateRomOK);
        break;
    }
    case Type::VolumeControl: answer(Type::VolumeControlOK); break;
    case Type::BaseDynamicsSet: {
        auto changed = stored;
        if (frame.ParaData().size() != changed.forces.size())
            break;
        std::ranges::copy(frame.ParaData(), changed.forces.begin());
        if (store(changed))
            answer(Type::BaseDynamicsSetOK);
        break;
    }
    case Type::BaseDynamicsGet: send(Instruct_Bytes(Type::BaseDynamicsGetOK, stored.forces)); break;
    default: break;
    }
}

// The keys that were sent stay until they are cleared, and those that are down until they are let go.
void PianoPeer::choose(WorkMode mode)
{
    songTime.run(false);
    liveTime.run(false);
    acquiring = false;
    modeTime.set(0, true);
    workMode = mode;
    ModeChanges(mode);
}

void PianoPeer::stopSong()
{
    silence();
    songTime.set(0, false);
    songEnd = 0;
    songOver = true;
}

void PianoPeer::playSong()
{
    if (!songTime.runs || songOver)
        return;
    uint32_t now = songTime.now();
    for (uint8_t key = 1; key < held.size(); ++key)
        if (held[key] && *held[key] <= now) {
            held[key].reset();
            Moves(key, 0);
        }
    std::vector<uint16_t> ids;
    for (auto *next = song.next(); next && next->Time <= std::min(now, songEnd); next = song.next()) {
        auto key = song.take();
        play({key.Time, key.KeyId(), key.Dynamics, key.Length}, key.Time + key.Length);
        ids.push_back(key.Id);
    }
    sendIds(Type::PlayKeyExecOK, ids);
    if (now >= songEnd) {
        silence();
        songTime.run(false);
        songOver = true;
        answer(Type::PlayCompleted);
    }
}

void PianoPeer::playLive()
{
    std::vector<uint16_t> ids;
    while (liveTime.runs && !live.empty() && live.begin()->first <= liveTime.now()) {
        auto key = live.extract(live.begin()).mapped();
        play({key.Time, key.KeyId(), key.Dynamics, 0}, UntilReleased);
        ids.push_back(key.Id);
    }
    sendIds(Type::LiveKeyExecOK, ids);
}

void PianoPeer::pressScheduled()
{
    while (acquiring && !scheduled.empty() && scheduled.begin()->first <= acquisitionTime.now()) {
        auto press = scheduled.extract(scheduled.begin());
        struck(press.mapped().first, press.mapped().second, press.key());
    }
}

void PianoPeer::struck(uint8_t key, uint16_t force, uint32_t time)
{
    if (acquiring)
        acquired.emplace_back(acquiredId++, time, key, force);
    Moves(key, force);
}

void PianoPeer::play(const Play &key, uint32_t until)
{
    if (key.key == 0)
        return;
    held[key.key].reset();
    if (key.force)
        held[key.key] = until;
    Plays(key);
    // The stored minimum makes soft notes sound. Direct play is how it is found out, so it gets the force as sent.
    bool lifted = key.force && key.key <= stored.forces.size() && workMode != WorkMode::DirectPlay;
    Moves(key.key, lifted ? std::max<uint16_t>(key.force, stored.forces[key.key - 1]) : key.force);
}

void PianoPeer::silence()
{
    for (uint8_t key = 1; key < held.size(); ++key)
        if (std::exchange(held[key], std::nullopt))
            Moves(key, 0);
}

}
