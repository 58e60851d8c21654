#pragma once
#include <QPointer>
#include <QProcess>

#include <functional>

/// Measures the round trip to an address, with the system's program ping. One at a time.
class StagePing {
public:
    /// The callback gets the time in ms, or -1 when nothing answers. False, and nothing done, while another ping is under way.
    static bool CreatePing(const QString &ip, std::function<void(int)> callback);
    static int Timeout() { return s_timeout; }
    /// In seconds; 0 and less change nothing.
    static void Timeout(int seconds);

private:
    static inline int s_timeout = 2; // 20 after the first ping
    static inline QPointer<QProcess> s_stagePing;
};
