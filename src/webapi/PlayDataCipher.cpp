/*
 * Builds PlayData from bytes: with a keyid other than 0 they are decrypted and then unzipped, with
 * 0 they go to GetPlayKeys as they are.
 */
#include "piano/PlayData.h"
#include "webapi/AESHelper.h"
#include "webapi/ZipHelper.h"

namespace QK::Piano::Communication::Models {

PlayData::PlayData(ByteView bytes, int keyid, int32_t timeDelay)
{
    std::optional<QByteArray> plain(std::in_place, reinterpret_cast<const char *>(bytes.data()), qsizetype(bytes.size()));
    if (keyid != 0)
        plain = Helper::ZipHelper::GZipDeCompress(Helper::AESHelper::Decrypt(*plain, keyid));
    // When unzipping gives no value, GetPlayKeys isn't called.
    if (plain)
        GetPlayKeys({reinterpret_cast<const uint8_t *>(plain->constData()), size_t(plain->size())}, timeDelay);
}

}
