#pragma once
#include <functional>
#include <string>

namespace sensors {

/// Commands to the sensor board, one at a time: each is sent again until the board has echoed it.
class CommandChannel {
public:
    static constexpr double ResendSeconds = 0.5, RestartSeconds = 8;

    std::function<void(const std::string &command)> write;
    std::function<void()> restartLink; ///< no echo for a long time

    /// In place of a command that still waits.
    void sendData(const std::string &text)
    {
        oldSendData = text;
        sendOldDatatime = 0;
        write(text);
    }
    /// Empty when the last command has been echoed.
    const std::string &awaited() const { return oldSendData; }
    bool isIdle() const { return oldSendData.empty(); }
    /// The command has been echoed, or is not wanted any more.
    void forget()
    {
        oldSendData.clear();
        bleIsNeedtime = 0;
    }

    void update(double dt)
    {
        if (isIdle())
            return;
        if ((sendOldDatatime += dt) >= ResendSeconds) {
            sendOldDatatime = 0;
            write(oldSendData);
        }
        if ((bleIsNeedtime += dt) >= RestartSeconds) {
            bleIsNeedtime = 0;
            restartLink();
        }
    }

private:
    std::string oldSendData;
    double sendOldDatatime = 0, bleIsNeedtime = 0; // seconds since it was last sent, and without an echo
};

}
