#pragma once
#include <random>
#include <vector>

/// The sparks and puffs of smoke that rise from the keys. Places count white keys' widths: x from the keyboard's left
/// edge, y upwards from its top edge.
class Sparks {
public:
    struct Particle {
        double x = 0, y = 0, speedX = 0, speedY = 0;
        double seconds = 0, lifeSeconds = 1;
        int material = 0; ///< as a diamond's
        double age() const { return seconds / lifeSeconds; }
    };

    /// A key has hit a diamond.
    void burst(int key, int material);
    /// A key has been glowing for so many seconds more: now and then it gives off a spark.
    void smoulder(int key, int material, double seconds);
    void advance(double seconds);

    const std::vector<Particle> &sparks() const { return m_sparks; }
    /// Arcs that widen as they rise, and are slowed by the sparks that they meet.
    const std::vector<Particle> &puffs() const { return m_puffs; }
    bool isEmpty() const { return m_sparks.empty() && m_puffs.empty(); }

private:
    // Drawing in software grows with the square of the things that move.
    static constexpr size_t MostSparks = 90, MostPuffs = 10;

    void addSpark(int key, int material, double spread);
    double between(double least, double most) { return std::uniform_real_distribution(least, most)(m_random); }

    std::vector<Particle> m_sparks, m_puffs;
    std::minstd_rand m_random;
};
