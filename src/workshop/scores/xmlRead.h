#pragma once
#include "workshop/scores/MusicXML.h"

#include <optional>

/// Reads a score for a strip of lights under the keys.
class xmlRead {
public:
    static constexpr float BPM = 70; ///< whatever the score says

    /// Nothing when the text is no score.
    static std::optional<MusicXML> Read(std::string_view musicXml);
    static MusicXML::fifth fifthsTofifth(const MusicXML::fifth &Afifth, char touType, int num);
};
