#pragma once
// The one reader of MusicXML. It keeps no state and may run on any thread; time and memory are bounded for any input.
#include "Score.h"

#include <filesystem>
#include <string_view>

namespace score {

struct ReadResult {
    Score score;
    std::string error; ///< for the user, in UTF-8; empty if the score was read
    explicit operator bool() const { return error.empty(); }
};

/// The bytes of a score in UTF-8 or UTF-16. A score with measures but no notes is read; one without measures is not.
ReadResult readScore(std::string_view musicXml);
ReadResult readScoreFile(const std::filesystem::path &path);

}
