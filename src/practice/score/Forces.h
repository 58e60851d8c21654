#pragma once
// How hard each note is played, from its dynamic mark, its place in the measure, its letter and its staff.
#include "Score.h"
#include "SetProperty.h"

namespace score {

constexpr int SoftestForce = 1, HardestForce = 1000, PedalForce = 400;

struct ForceInputs {
    PowerList powerList;
    int Forcevalue = 100;                   ///< percent
    std::array<int, HighestKey> minPower{}; ///< the least force that sounds each key, from key 1
};

/// Metric grade, 0 to 3, after notes worth `nowtype` whole notes in a measure.
int GetPowerGarde(double nowtype, int beats, int beat_type);
/// Beat phase, -1 to 1, at a position in a measure.
double GetPowerGarde_Garde(double sumDirection, int beats, int beat_type);

/// Gives forces to notes in playing order: a wedge sets out from the force of the last steady note.
class ForceModel {
public:
    enum Purpose {
        Piano,    ///< the key list of auto-play
        AppSound, ///< the app's own key sounds: forces lie between the key's calibrated minimum and 499
    };
    ForceModel(Purpose purpose, const ForceInputs &inputs) : m_purpose(purpose), m_inputs(inputs) {}

    /// For `Piano` the force. For `AppSound` 500 minus the force; `volumeOf` turns that into a volume.
    int PowerGrardToPower(const noteAttribute &note);
    /// The steady force of `AppSound` on the scale of the older auto-play frames, where less is louder.
    int olderFramePower(const noteAttribute &note);

private:
    struct Ramp {
        int lastPlace = 0, notesLeft = 0;
        bool isLouder = true;
        double startForce = 0;
    };
    double levelForce(int step, int key) const;
    double steadyForce(const noteAttribute &note);
    double rampForce(const noteAttribute &note);

    Purpose m_purpose;
    ForceInputs m_inputs;
    std::optional<double> m_oldNotePower;
    std::array<Ramp, 2> m_ramps; // lower and upper staff
};

constexpr double volumeOf(int invertedPower) { return (500 - invertedPower) / 500.0; }

/// The force for the piano of each of `score.notes`; 0 for those that are not struck.
std::vector<int> pianoForces(const Score &score, const ForceInputs &inputs);
/// Stores those forces in `power`.
void assignForces(Score &score, const ForceInputs &inputs);
/// The volume, 0 to 1, at which the app sounds each of `score.notes`; 0 for those that are not struck.
std::vector<double> appVolumes(const Score &score, const ForceInputs &inputs);

}
