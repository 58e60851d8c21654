#pragma once
// The keys of other people's works: a small file of theirs may unpack to gigabytes.
#include "webapi/Records.h"

namespace QK::WebAPI::Client {

/// Of key records. A piano takes 65,536 keys, and no recording comes near this.
inline constexpr qint64 MostKeyBytes = 4 << 20;

/// The key records of a published work, as HttpApi::GetCryptData gives them. Blocks.
std::optional<QByteArray> fetchWorkKeys(const CreativeCenter &work);

}
