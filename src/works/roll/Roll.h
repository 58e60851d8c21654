#pragma once
#include "piano/Models.h"

#include <array>
#include <span>
#include <vector>

namespace game5_Play {

using QK::Piano::Communication::Models::PedalKey;
constexpr double LastKeyTimeMs = (1 << 24) - 1; ///< a play key's time has 24 bits

/// A block of the roll: one note, or one action of the sustain pedal from its start marker to its end marker.
struct game5NoteAttribute {
    int id = 0;             ///< stays the same through all edits; never 0 on a roll
    int keyNum = 0;         ///< 1 to 88, or PedalKey
    double power = 0;       ///< the force, 0 to 500
    double DGStatrTime = 0; ///< the start, in milliseconds
    double derection = 0;   ///< the length, in seconds
    bool isHeld = false;    ///< the key is still down, and the length not yet known

    bool isPedal() const { return keyNum == PedalKey; }
    double endMs() const { return DGStatrTime + derection * 1000; }
    void endAt(double timeMs);
    /// 0xRRGGBB: from yellow for soft notes to dark red for loud ones.
    uint32_t forceColour() const;
};

/// The keys of a work as the editor shows and changes them. The blocks are always in the order of their starts, which
/// lie between 0 and LastKeyTimeMs, and no length is negative.
class Roll {
public:
    using Block = game5NoteAttribute;
    using Keys = std::vector<QK::Piano::Communication::Models::PlayKey>;

    std::span<const Block> blocks() const { return m_blocks; }
    bool isEmpty() const { return m_blocks.empty(); }
    /// Null when there is none. Valid until the next change.
    const Block *find(int id) const;
    /// A run of blocks that holds all those which reach into that time, and few others.
    std::span<const Block> around(double fromMs, double toMs) const;
    /// Where the last block ends.
    double endMs() const;
    /// Grows with every change.
    unsigned revision() const { return m_revision; }

    /// A key goes down with a force, or up with 0. A release without a press is ignored.
    void CreatNote(double timeMs, int keyNum, int power);
    bool isHeld(int keyNum) const { return m_heldIds.at(size_t(keyNum)) != 0; }
    void endHeld(double timeMs);
    void dropHeld();

    /// Gives the new block's id.
    int add(Block block);
    /// Takes the place of the block with the same id.
    void replace(Block block);
    void remove(int id);
    /// Deletes what starts in that time (bounds included) and every pedal that ends in it, and closes the gap.
    void cut(double fromMs, double toMs);
    /// Moves all that comes after a time. The end of a pedal moves by itself; a note keeps its length.
    void shift(double afterMs, double byMs);
    /// What shift() makes of one block.
    static Block shifted(Block block, double afterMs, double byMs);

    /// Numbered in their order, in whole milliseconds. A length that 16 bits can't hold becomes the longest they can.
    Keys DataSave() const;
    void DataRestore(const Keys &keys);

private:
    void insert(const Block &block);
    void sortAndMeasure();

    std::vector<Block> m_blocks;
    std::array<int, PedalKey + 1> m_heldIds{};
    double m_longestMs = 0; // no block is longer
    int m_lastId = 0;
    unsigned m_revision = 0;
};

}
