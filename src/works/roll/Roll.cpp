#include "works/roll/Roll.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace game5_Play {

namespace {

double onRoll(double timeMs) { return std::clamp(timeMs, 0.0, LastKeyTimeMs); }

// A length of 1001 ms, kept in seconds, comes back as 1000.9999999: it must not lose a millisecond with every save.
uint32_t wholeMs(double ms) { return uint32_t(ms + 1e-4); }

}

void game5NoteAttribute::endAt(double timeMs) { derection = std::max(0.0, timeMs - DGStatrTime) / 1000; }

uint32_t game5NoteAttribute::forceColour() const
{
    constexpr uint32_t ByHundreds[] = {0xf6ff01, 0xffc000, 0xff7e00, 0xff0300, 0xa50200};
    return ByHundreds[std::clamp(int(power) / 100, 0, 4)];
}

const Roll::Block *Roll::find(int id) const
{
    const auto latestFirst = m_blocks | std::views::reverse;
    const auto found = std::ranges::find(latestFirst, id, &Block::id);
    return found == latestFirst.end() ? nullptr : &*found;
}

std::span<const Roll::Block> Roll::around(double fromMs, double toMs) const
{
    fromMs -= m_longestMs;
    for (const int id : m_heldIds)
        if (id)
            fromMs = std::min(fromMs, find(id)->DGStatrTime);
    const auto first = std::ranges::lower_bound(m_blocks, fromMs, {}, &Block::DGStatrTime);
    return {first, std::ranges::upper_bound(first, m_blocks.end(), toMs, {}, &Block::DGStatrTime)};
}

double Roll::endMs() const
{
    double end = isEmpty() ? 0 : m_blocks.back().DGStatrTime;
    for (const Block &block : around(end, end))
        end = std::max(end, block.endMs());
    return end;
}

void Roll::CreatNote(double timeMs, int keyNum, int power)
{
    if (keyNum < 1 || keyNum > PedalKey)
        return;
    int &heldId = m_heldIds[size_t(keyNum)];
    if (heldId) { // also before a second press, whose release got lost
        Block block = *find(std::exchange(heldId, 0));
        block.isHeld = false;
        block.endAt(timeMs);
        replace(block);
    }
    if (power != 0)
        heldId = add({.keyNum = keyNum, .power = double(power), .DGStatrTime = timeMs, .isHeld = true});
}

void Roll::endHeld(double timeMs)
{
    for (int keyNum = 1; keyNum <= PedalKey; ++keyNum)
        CreatNote(timeMs, keyNum, 0);
}

void Roll::dropHeld()
{
    for (const int id : std::exchange(m_heldIds, {}))
        if (id)
            remove(id);
}

int Roll::add(Block block)
{
    block.id = ++m_lastId;
    block.DGStatrTime = onRoll(block.DGStatrTime);
    insert(block);
    return block.id;
}

void Roll::replace(Block block)
{
    const Block *old = find(block.id);
    if (!old)
        return;
    block.DGStatrTime = onRoll(block.DGStatrTime);
    if (block.DGStatrTime != old->DGStatrTime) {
        remove(block.id);
        return insert(block);
    }
    m_blocks[size_t(old - m_blocks.data())] = block; // it keeps its place in a chord
    m_longestMs = std::max(m_longestMs, block.derection * 1000);
    ++m_revision;
}

void Roll::remove(int id)
{
    std::ranges::replace(m_heldIds, id, 0);
    if (std::erase_if(m_blocks, [id](const Block &block) { return block.id == id; }))
        ++m_revision;
}

void Roll::cut(double fromMs, double toMs)
{
    const auto inside = [=](double timeMs) { return timeMs >= fromMs && timeMs <= toMs; };
    std::erase_if(m_blocks, [&](const Block &block) {
        return !block.isHeld && (inside(block.DGStatrTime) || (block.isPedal() && inside(block.endMs())));
    });
    shift(toMs, fromMs - toMs);
}

Roll::Block Roll::shifted(Block block, double afterMs, double byMs)
{
    const double endMs = block.endMs();
    if (block.DGStatrTime > afterMs)
        block.DGStatrTime = onRoll(block.DGStatrTime + byMs);
    if (block.isPedal() && endMs > afterMs)
        block.endAt(endMs + byMs);
    return block;
}

void Roll::shift(double afterMs, double byMs)
{
    for (Block &block : m_blocks)
        block = shifted(block, afterMs, byMs);
    sortAndMeasure();
}

Roll::Keys Roll::DataSave() const
{
    Keys keys;
    keys.reserve(m_blocks.size());
    for (const Block &block : m_blocks)
        keys.emplace_back(uint16_t(keys.size()), wholeMs(block.DGStatrTime), uint8_t(block.keyNum), uint16_t(block.power),
                          uint16_t(std::min<uint32_t>(wholeMs(block.derection * 1000), UINT16_MAX)));
    return keys;
}

void Roll::DataRestore(const Keys &keys)
{
    m_blocks.clear();
    m_heldIds = {};
    for (const auto &key : keys)
        if (key.KeyId() != 0)
            m_blocks.push_back({++m_lastId, key.KeyId(), double(key.Dynamics), onRoll(key.Time), key.Length / 1000.0});
    sortAndMeasure();
}

void Roll::insert(const Block &block)
{
    m_blocks.insert(std::ranges::upper_bound(m_blocks, block.DGStatrTime, {}, &Block::DGStatrTime), block);
    m_longestMs = std::max(m_longestMs, block.derection * 1000);
    ++m_revision;
}

void Roll::sortAndMeasure()
{
    std::ranges::stable_sort(m_blocks, {}, &Block::DGStatrTime);
    m_longestMs = 0;
    for (const Block &block : m_blocks)
        m_longestMs = std::max(m_longestMs, block.derection * 1000);
    ++m_revision;
}

}
