#pragma once
#include "device/sensors/BoardText.h"

namespace sensors {

/// What a line of the board means to the console. One line can mean several things.
struct ConsoleReply {
    /// A key's two values, as the board wrote them.
    struct Ends {
        std::optional<int> key; ///< if the reply's first part is a letter and a number
        std::string a, b;
    };
    std::string message;
    bool isLogged = false; ///< the message also goes to the debug log
    bool entered = false;  ///< the board is in its calibration mode
    bool wantsRead = false;
    std::optional<Ends> sensitivities, calibration;
    std::optional<int> number;

    explicit ConsoleReply(std::string_view line);
};

/// The keys that replies of one kind are awaited for. The board answers in order, but a command can get lost.
class AskedKeys {
public:
    void ask(int key, double nowSeconds);
    /// The key that a reply is for: the one that it names, if that was asked for; else the one that has waited
    /// longest. `otherwise` when none waits.
    int answered(std::optional<int> named, double nowSeconds, int otherwise);

private:
    static constexpr double PatienceSeconds = 3; // after it the command counts as lost
    void expire(double nowSeconds);
    std::vector<std::pair<int, double>> m_asked; // key, time
};

}
