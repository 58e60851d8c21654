#include "peers/piano/KeyStore.h"

namespace peers {

bool KeyStore::put(const PlayKey &key)
{
    if (auto old = keys.find(key.Id); old != keys.end()) {
        waiting.erase({old->second.Time, key.Id});
        played.erase({old->second.Time, key.Id});
    } else if (keys.size() >= Size) {
        if (played.empty() && (key.Time < from || key.Time >= std::prev(waiting.end())->first))
            return false;
        auto gone = played.empty() ? waiting.extract(std::prev(waiting.end())) : played.extract(played.begin());
        keys.erase(gone.value().second);
    }
    keys[key.Id] = key;
    (key.Time < from ? played : waiting).insert({key.Time, key.Id});
    return true;
}

void KeyStore::seek(uint32_t time)
{
    from = time;
    waiting.merge(played);
    auto first = waiting.lower_bound({from, 0});
    played.insert(waiting.begin(), first);
    waiting.erase(waiting.begin(), first);
}

const KeyStore::PlayKey *KeyStore::next() const { return waiting.empty() ? nullptr : &keys.at(waiting.begin()->second); }

KeyStore::PlayKey KeyStore::take()
{
    auto place = waiting.extract(waiting.begin());
    auto key = keys.at(place.value().second);
    played.insert(std::move(place));
    return key;
}

void KeyStore::clear()
{
    keys.clear();
    waiting.clear();
    played.clear();
    from = 0;
}

}
