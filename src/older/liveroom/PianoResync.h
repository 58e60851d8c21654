#pragma once
#include "base/Event.h"

#include <QString>

/// Keeps this piano in step with a class or call of the older kind: empties it, starts it and sets its time, each until
/// it answers. The sender's piano gives the shared clock `YCTool::BeiJingTime`, which rides on its video every 0.3 s;
/// receivers follow that. Works only while the controller's page is open. Main thread.
class PianoResync {
public:
    enum State { Idle = -500, InStep = 0, Clear = 1, Start = 2, SetTime = 3 };
    static constexpr int NoLine = 1000;

    /// Entering a room or call, or a change of the piano that is heard.
    void begin(bool sends);
    void leave();
    /// One frame.
    void step(double dt);
    /// A line with which the piano answers a command.
    void takeAnswer(const QByteArray &line);
    /// The sender's clock, from the video.
    void takeClock(const QByteArray &message);
    /// Tells the piano the time of the clock.
    void sendXGTIM(int num);

    /// The clock, for the others.
    base::Event<const QString &> sendMeesge;

    int zhiBoRestoreState = Idle;
    bool isCanSendPianoMessg = false; ///< this piano is the one that is heard
    bool iscanJiaozhun = false;       ///< the clock is good enough to set this piano
    double misTakeTime = 0;           ///< by how many ms the clock has moved since the piano was set
    float againCalibrationTime = 0;   ///< seconds since this piano's last key, up to 10
    float nulltime = 0;               ///< seconds since the last key from the others
    int PianoDataIndex = 0;           ///< the keys relayed to this piano since it was emptied
    int oldXuhao = NoLine;            ///< the number of this piano's last key line

private:
    void enter(State state);
    void finish();
    void followClock(float dt);
    void spreadClock(float dt);

    float zhiBoRestoreStateTime = 0;
    float NowIsNeedJiaozhun = 0, BallTime = 0, isSendTimeMessgeTime = 0;
    double localMistakeTime = 0, fangdouSum = 0;
    int fangdouNum = 0;
};

/// How far a time lies ahead of the clock, in ms. Both start over at 1,000,000.
double clockLeadMs(double timeMs, double clockMs);
