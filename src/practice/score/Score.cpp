#include "Score.h"

namespace score {

Clef Measure::clefAt(bool isUp, double sumDuration) const
{
    Clef clef = isUp ? AclefUp : AclefDown;
    for (const ClefChange &change : clefChanges)
        if (change.isUp == isUp && change.sumDuration <= sumDuration)
            clef = change.clef;
    return clef;
}

int Measure::fifthsAt(double sumDuration) const
{
    const auto next = std::ranges::upper_bound(keyChanges, sumDuration, {}, &KeyChange::sumDuration);
    return next == keyChanges.begin() ? fifths : next[-1].fifths;
}

int Score::measureAt(double timeLineDuration) const
{
    const auto next = std::ranges::upper_bound(measures, timeLineDuration, {}, &Measure::timeLineDuration);
    return std::max(0, int(next - measures.begin()) - 1);
}

int Score::entryFrom(double timeLineDuration) const
{
    return int(std::ranges::lower_bound(noteArray, timeLineDuration, {}, &Entry::timeLineDuration) - noteArray.begin());
}

void Score::PlayType(int playType)
{
    if (playType < 0 || playType > 2)
        return;
    for (noteAttribute &note : notes)
        note.isNeedPlay = playType == 0 || note.isForBothHands || note.isUp == (playType == 1);
}

}
