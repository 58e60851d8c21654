#pragma once
#include "engine/SceneScript.h"
#include "practice/score/Forces.h"

/// The least force of each key, as the server keeps it for the connected piano. It is fetched when the script starts
/// and when a piano is connected; until then, and without one, all are 0. Declare it in QML or keep it as a member of a script.
class KeyCalibration : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    using MinPowers = std::array<int, score::HighestKey>;

    explicit KeyCalibration(QObject *parent = nullptr) : SceneScript(parent) { setAlwaysTicks(true); }
    void Start() override;

    const MinPowers &MinPowerArray() const { return m_minPowers; }
    /// For the app's own key sounds: `score::appVolumes(score, calibration.forceInputs())`.
    score::ForceInputs forceInputs() const;

    /// Reads "x|force;" items from key 88 down, as far as they are sound; false if not all 88 are.
    /// A force outside 0 to 499 counts as none.
    static bool parse(const QString &text, MinPowers &minPowers);

signals:
    void changed();

private:
    void fetch();

    QString m_slot; // of the piano that m_minPowers belong to
    MinPowers m_minPowers{};
};
