#include "KeyList.h"

namespace score {

TimedKey timedKey(double onsetMs, int key, int force, double lengthMs)
{
    constexpr double Slack = 0.01; // a triplet's exact millisecond is not to be lost by truncation
    return {int64_t(std::clamp(onsetMs + Slack, 0.0, 1e15)) + 1, key, std::clamp(force, SoftestForce, HardestForce),
            int(std::clamp<double>(lengthMs + Slack, ShortestKeyMs, LongestKeyMs))};
}

std::vector<TimedKey> keyList(const Score &score, const SetProperty &settings, const ForceInputs &forces)
{
    const std::vector<int> power = pianoForces(score, forces);
    const double bpm = settings.bpm;
    std::vector<TimedKey> keys;
    std::vector<bool> isStoodInFor(score.notes.size());
    for (size_t index = 0; index < score.notes.size(); ++index) {
        const noteAttribute &note = score.notes[index];
        if (!note.isNeedkeyCode || !settings.autoPlaysStaff(note.isUp))
            continue;
        // A twin is played only in place of a note of the hand that is left out.
        if (note.twinOf != None) {
            if (settings.autoPlaysStaff(score.notes[note.twinOf].isUp) || isStoodInFor[note.twinOf])
                continue;
            isStoodInFor[note.twinOf] = true;
        }
        keys.push_back(timedKey(note.onsetMs(bpm), note.ketCode, power[index], note.lengthMs(bpm)));
    }
    for (const Pedal &pedal : score.pedals)
        keys.push_back(timedKey(quartersToMs(pedal.time, bpm), PedalKey, PedalForce, quartersToMs(pedal.timeLength, bpm)));
    std::ranges::stable_sort(keys, {}, &TimedKey::timeMs);
    return keys;
}

bool fitsThePiano(const std::vector<TimedKey> &keys)
{
    return std::ranges::all_of(keys, [](const TimedKey &key) { return key.timeMs < KeyTimeLimitMs; });
}

}
