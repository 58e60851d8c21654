#pragma once
#include "practice/score/Score.h"

#include <QString>

/// A score as the workshop's two plain readers tell it. Accidentals follow a rule of their own: a letter that has been
/// altered stays so on its staff, in all octaves and measures, until the clef changes, and then the key signature is gone too.
struct MusicXML {
    static constexpr size_t MostNotes = 4000; ///< what comes after them is left out

    using fifth = std::array<int, 7>; ///< what each letter is altered by, from C
    struct notes {
        int measureNum = 0;
        bool isUp = true, isChord = false, isRest = false;
        char step = 0; ///< 'A' to 'G'; 0 for a rest
        int octave = 0;
        QString type; ///< "quarter"
        int alter = 0;
        float x = 0, xNum = 0; ///< place within the measure and width of the measure; 0 where the file gives no whole number
    };

    std::vector<notes> noteArray;
    std::vector<int> LB;   ///< the light of each sounding note: three to a white key, from A0
    std::vector<float> LT; ///< its onset in seconds

    /// Gives the alterations under a clef and a key signature; the present ones where it has none.
    using KeyTable = fifth (*)(const fifth &present, char sign, int fifths);
    static std::vector<notes> notesOf(const score::Score &score, KeyTable keyTable);

    /// A tune of ours on the black keys, in MusicXML.
    static std::string builtInScore();
};
