#pragma once
#include "device/sensors/CommandChannel.h"
#include "device/sensors/SensorCalibrationText.h"

#include <bitset>

namespace sensors {

/// The rules of the sensor calibration: the key test, the readings of each key at rest (A) and down (B), the
/// sensitivities, and the way out. It is told the time and what the board sends, and speaks through `channel`.
class SensorPasses {
public:
    CommandChannel channel;
    std::function<void(int key)> recorded = [](int) {}; ///< a key has a new A or B value
    std::function<void()> sensitivitySent = [] {};

    const SensorCalibrationText &values() const { return m_values; }
    /// Takes over what was stored, before any work.
    void restore(const SensorCalibrationText &stored) { m_values = stored; }
    /// Goes on with the stored pass at the stored key.
    void Continue();
    /// Begins with the key test.
    void Again() { select(KeyTest); }
    /// All passes count as done; the stored one is selected.
    void Modify();

    // None of these four does anything while the sensitivities go out.
    /// Stops the pass that runs.
    void select(int pass);
    /// Starts pass A or B, if it is selected and not yet started.
    void start(int pass);
    void setLevels(int levelA, int levelB);
    /// Also refused until every key has a B value above its A value.
    void startSensitivity();

    /// Sends the closing commands; hasLeft() says when they are through or given up.
    void leave();

    void receive(std::string_view bytes);
    /// The board may have left its calibration mode, and the key may have moved: the present key starts over.
    void linkLost();
    void update(double dt);

    bool isDone(int pass) const { return UPIsTrue[pass]; }
    /// Pass A, pass B or the sensitivity pass is at work.
    bool isRunning() const { return m_running; }
    /// The key that the running pass is at; 0: none.
    int currentKey() const;
    /// The keys that the selected pass has seen or finished, by their numbers.
    const std::bitset<KeyCount + 1> &greenKeys() const { return m_green; }
    /// The whole seconds for which the key is still to be held; -1: no countdown.
    int holdSeconds() const { return m_holdTime < 0 ? -1 : int(m_holdTime); }
    bool isLeaving() const { return m_leaving != Leaving::No; }
    bool hasLeft() const { return m_leaving == Leaving::Left; }

private:
    /// Where a running pass stands with the board.
    enum class Step { Start, Entering, Entered, Selecting, Reading };
    enum class Leaving { No, FinishingKey, ClosingMode, Left };

    void choose(int pass);
    void finishPass();
    void forgetReadings();
    void echoed();
    void entered();
    void keySeen(int key);
    void takeReading(float value);
    void finishKeyIfDue();
    void stepPass(double dt);
    void stepSensitivity();
    void stepLeaving(double dt);
    bool sendsSensitivity() const { return m_running && m_values.nowPattern == Sensitivity; }

    SensorCalibrationText m_values; // in the sensitivity pass its nowKey is the next step, 1 to 176
    ReplyReader m_reader;
    std::array<bool, PassCount> UPIsTrue{};
    std::bitset<KeyCount + 1> m_green;
    bool m_running = false;

    Step JiaozhunState = Step::Start;
    double goKeyTime = 0; // seconds since the board entered its calibration mode
    float oldData = 0;    // the reading that the next is compared with; 1 or less: none
    int oldDataNum = 0;   // stable readings in a row
    double m_holdTime = -1;

    bool jiaoZunIsOver = false; // a pass has ended, and the calibration mode is still to be left
    double jiaoZunIsOverDt = 0;
    Leaving m_leaving = Leaving::No;
    double retrunTime = 0;
};

}
