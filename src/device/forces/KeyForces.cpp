#include "device/forces/KeyForces.h"

#include <algorithm>

bool KeyForces::read(std::span<const uint8_t> bytes)
{
    if (bytes.size() != Keys)
        return false;
    std::ranges::copy(bytes, m_held.emplace().begin());
    return true;
}

int KeyForces::power(int key) const
{
    const auto at = size_t(key - 1);
    return m_set.at(at).value_or(m_held ? (*m_held)[at] + 1 : 0);
}

bool KeyForces::isUnsaved(int key) const
{
    const auto at = size_t(key - 1);
    return m_set.at(at) && (!m_held || *m_set[at] != (*m_held)[at]);
}

bool KeyForces::hasUnsaved() const
{
    for (int key = 1; key <= Keys; ++key)
        if (isUnsaved(key))
            return true;
    return false;
}

std::optional<KeyForces::Table> KeyForces::toSave() const
{
    auto bytes = m_held;
    for (size_t at = 0; bytes && at < Keys; ++at)
        if (m_set[at])
            (*bytes)[at] = uint8_t(std::clamp(*m_set[at], 0, HighestStored));
    return bytes;
}

std::vector<int> KeyForces::saved(const Table &bytes)
{
    m_held = bytes;
    std::vector<int> lowered;
    for (size_t at = 0; at < Keys; ++at)
        if (m_set[at] > HighestStored && bytes[at] == HighestStored) {
            m_set[at] = HighestStored;
            lowered.push_back(int(at) + 1);
        }
    return lowered;
}
