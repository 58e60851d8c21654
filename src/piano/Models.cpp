#include "piano/Models.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace QK::Piano::Communication::Models {

size_t FrameCutter::next(size_t &at) const
{
    while (at < pending.size()) {
        auto *head = static_cast<const uint8_t *>(std::memchr(pending.data() + at, Instruct::HEAD, pending.size() - at));
        if (!head) {
            at = pending.size();
            return 0;
        }
        at = size_t(head - pending.data());
        size_t there = pending.size() - at;
        if (there >= 2 && !isDefined(pending[at + 1])) {
            ++at;
            continue;
        }
        if (there < Instruct::HEADLENGHT || there < Instruct::HEADLENGHT + pending[at + 2])
            return 0;
        return Instruct::HEADLENGHT + pending[at + 2];
    }
    return 0;
}

}
