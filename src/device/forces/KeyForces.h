#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

/// The minimum forces of one piano: the bytes that it holds, and what the user has set since. Keys count from 1.
class KeyForces {
public:
    static constexpr int Keys = 88, HighestStored = 255;
    using Table = std::array<uint8_t, Keys>;

    /// Takes the piano's bytes. False, and no change, unless there is exactly one for each key.
    bool read(std::span<const uint8_t> bytes);
    void set(int key, int force) { m_set.at(size_t(key - 1)) = force; }

    /// What the user has set; else one more than the piano's byte; 0 while neither is known.
    int power(int key) const;
    /// The piano does not hold what the user has set.
    bool isUnsaved(int key) const;
    bool hasUnsaved() const;
    /// What to send, nothing before read(). A key that the user has not set goes back as it came.
    std::optional<Table> toSave() const;
    /// The piano has confirmed these bytes. The result is the keys whose force did not fit; they now have the stored one.
    std::vector<int> saved(const Table &bytes);

private:
    std::optional<Table> m_held;
    std::array<std::optional<int>, Keys> m_set;
};
