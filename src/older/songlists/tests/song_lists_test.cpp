#include "engine/Pages.h"
#include "library/catalogue/tests/Library.h"
#include "older/songlists/CatalogueChores.h"
#include "older/songlists/DataSoureRank.h"
#include "older/songlists/OlderSongLists.h"

#include <gmock/gmock.h>

using namespace library_tests;
using testing::ElementsAre;

TEST(OlderSongListsTest, FilterByLevelMarksAndExactCategories)
{
    School school;
    storeCatalogue(
        {song(901, "甲", "classical-music", 1), song(902, "乙", {}, 2), song(903, "丙", {}, 3), song(904, "丁", {}, 1)});
    Pages::get().open("OlderSongLists");
    ASSERT_TRUE(school.waitFor("甲"));
    auto shown = [&] {
        std::vector<int> numbers;
        for (const musiclAB &row : school.script<OlderSongLists>()->songs()->backing())
            numbers.push_back(row.ID);
        return numbers;
    };
    auto tickLevel = [&](int level, bool on) { school.script<OlderSongLists>()->setLevel(level, on); };
    tickLevel(1, true);
    tickLevel(3, true);
    EXPECT_THAT(shown(), ElementsAre(3, 2, 0));
    tickLevel(1, false);
    tickLevel(3, false);

    ASSERT_TRUE(school.tap("mark", true) && school.tap("取消选择") && school.tap("移除所选"));
    EXPECT_THAT(shown(), ElementsAre(0, 1, 2, 3));
    ASSERT_TRUE(school.tap("mark", true));
    school.shot("older-song-lists");
    ASSERT_TRUE(school.tap("移除所选"));
    EXPECT_THAT(shown(), ElementsAre(1, 2, 3));

    (*MusicDataLoads::DataAll)[2].name = "ClassicalMusic";
    ASSERT_TRUE(school.tap("古典"));
    EXPECT_THAT(shown(), ElementsAre(2));
}

TEST(DataSoureRankTest, BeginsWithTheFourthPlace)
{
    School school;
    SceneScript owner;
    DataSoureRank ranking(&owner);
    ranking.Init({{.UserID = 11}, {.UserID = 12}, {.UserID = 13}});
    EXPECT_EQ(ranking.TotalItemCount(), 0);
    ranking.Init({{.UserID = 11}, {.UserID = 12}, {.UserID = 13}, {.UserID = 14}, {.UserID = 15}});
    EXPECT_EQ(ranking.TotalItemCount(), 2);
    EXPECT_EQ(ranking.GetItemDataByIndex(0)->UserID, 14);
}

TEST(CatalogueChoresTest, StoreCountAndPosters)
{
    School school;
    const auto songs = CatalogueChores::WriteData(SeverLoad::LocalAllPaths).value();
    EXPECT_EQ(CatalogueChores::countTextbookSongs(),
              std::count_if(songs.begin(), songs.end(), [](const Music &music) { return !music.BaseType.isEmpty(); }));
    EXPECT_EQ(CatalogueChores::downloadFirstPosters(songs, school.path("app")), 20);
    EXPECT_TRUE(CatalogueChores::DownLoad(songs[0], school.path("Sing/Others")));
    const QList<musiclAB> onDevice = CatalogueChores::scanSongFolders(school.path("Sing"));
    ASSERT_EQ(onDevice.size(), 1);
    EXPECT_EQ(onDevice[0].MusicTitle + onDevice[0].name, "小星星Others");
    EXPECT_TRUE(QFile::exists(onDevice[0].MusicPath + onDevice[0].MusicXml) && QFile::exists(onDevice[0].posterAddress()));
    school.stopServer();
    EXPECT_FALSE(CatalogueChores::WriteData(SeverLoad::LocalAllPaths));
    EXPECT_TRUE(openLibrary(school));
}
