#pragma once
#include "piano/Models.h"

#include <map>
#include <set>

namespace peers {

/// The song keys that a piano holds. Played keys stay for a replay until a new one needs their place; then those
/// furthest ahead go, which the app sends again.
class KeyStore {
public:
    using PlayKey = QK::Piano::Communication::Models::PlayKey;
    static constexpr size_t Size = 12800;

    /// A key with a known id takes that one's place. False when everything here is needed more.
    bool put(const PlayKey &key);
    /// Plays go on from this time: earlier keys count as played, later ones wait again.
    void seek(uint32_t time);
    /// The waiting key that comes first, or null.
    const PlayKey *next() const;
    /// Marks next() as played and gives it.
    PlayKey take();
    void clear();

private:
    using Place = std::pair<uint32_t, uint16_t>; // time, id
    std::map<uint16_t, PlayKey> keys;
    std::set<Place> waiting, played;
    uint32_t from = 0;
};

}
