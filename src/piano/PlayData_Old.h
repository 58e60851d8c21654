#pragma once
// The lines of the older song text.
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace QK::Piano::Communication::Models {

struct PianoPlayCode {
    std::string key;      // 2 digits
    std::string dynamics; // 3 digits
    int duration = 0;     // ms
};

struct PianoPlayCodes {
    int id = 0;
    int time = 0; // ms
    std::vector<PianoPlayCode> PlayCodes;
};

/// What doesn't follow the form is logged and gives nothing.
class PlayData_Old {
public:
    /// One line: "ZD" or "ZC", line number (4), time (6), six codes of 11 characters, "ZY".
    static std::optional<PianoPlayCodes> GetPianoPlayCodes(std::string_view v);
    /// One code: key (2), unused (2), force (3), duration (4). Key "00" ends a line's codes.
    static std::optional<PianoPlayCode> GetPianoPlayCode(std::string_view v);

    static std::optional<int> number(std::string_view text);
};

}
