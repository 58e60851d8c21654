#include "TestKeys.h"
#include "piano/PlayData.h"
#include "piano/PlayFile.h"
#include "webapi/ZipHelper.h"

#include <gtest/gtest.h>

TEST(PlayData, ReadsASealedSong)
{
    using namespace QK::Piano::Communication::Models;
    loadTestKeys();
    const Bytes song = PlayFile::GetPlayDatas(std::array{PlayKey(0, 0, 1, 2, 500), PlayKey(1, 1200, 3, 4, 300)});
    const auto view = [](const QByteArray &bytes) {
        return ByteView(reinterpret_cast<const uint8_t *>(bytes.constData()), size_t(bytes.size()));
    };
    const QByteArray plain(reinterpret_cast<const char *>(song.data()), qsizetype(song.size()));
    const QByteArray sealed = QK::Helper::AESHelper::Encrypt(QK::Helper::ZipHelper::GZipCompress(plain), 7);
    EXPECT_EQ(PlayData(view(sealed), 7).playlen, 1500u);
    EXPECT_EQ(PlayData(song, 0, 100).playlen, 1600u);
    EXPECT_TRUE(PlayData(view(QK::Helper::AESHelper::Encrypt("not packed", 7)), 7).playKeys.empty());
}
