/*
 * Checks the older works from the text record up to the page. Two tests call parse() and cover()
 * directly; the others write records into the drafts' folder, open the page and compare what it
 * lists, the rows of the sheet and the files left. Loading and deleting run as tasks, so the page
 * tests settle or wait before they look.
 */
#include "engine/Device.h"
#include "engine/Pages.h"
#include "engine/Scenes.h"
#include "older/creations/CretionCentron.h"
#include "shell/SceneSwitch.h"
#include "works/creations/WorksCache.h"
#include "works/creations/tests/CreationsSchool.h"

#include <gtest/gtest.h>
#include <random>

// A record with all 15 pieces, `MID` at place 1 up to `ID` at 13 and the creation time at 14. Only
// the id, the name and the published state vary.
static QString record(int id, const QString &name, const QString &published = "0")
{
    return QString(R"({"any":1,"MID":"m%1","PlayerXML":"p.xml","CodePlayXML":"c.xml","SecretCodes":7,"Name":"%2","Poster":"",)"
                   R"("Duration":60,"PlaybackTimes":5,"Liked":4,"Published":"%3","Times":"2021-03-04 10:30","CatalogID":"9",)"
                   R"("ID":%1,"CretaionTime":"2020-01-02 08:15")")
        .arg(QString::number(id), name, published);
}

TEST(OlderWorks, ARecordIsReadByThePlacesOfItsPieces)
{
    const CreationData work = CreationData::parse(record(3, "小河")).value();
    EXPECT_EQ(work.cre_ID, 3);
    EXPECT_EQ(work.cre_MID, "m3");
    EXPECT_EQ(work.cre_Name, "小河");
    EXPECT_EQ(work.cre_TxtName, "小河");
    EXPECT_EQ(work.cre_CodePlayXML, "c.xml");
    EXPECT_EQ(work.cre_Time, "2021-03-04 10"); // the value ends at the next ':'
    EXPECT_EQ(work.cre_CreationTime, "2020-01-02 08");
    EXPECT_EQ(std::tuple(work.cre_SecretCode, work.cre_Duration, work.cre_PlaybackTimes, work.cre_Liked),
              std::tuple(7, 60, 5, 4));

    const QString whole = record(3, "小河");
    EXPECT_TRUE(CreationData::parse(QString(whole).replace("{\"any\":1", "x,"))); // the first is not read, empty ones don't count
    // Refused in turn: 14 pieces instead of 15, a number in quotes, a piece without a colon, and
    // the id 0.
    for (const QString &other : {whole.section(',', 0, -2), QString(whole).replace("\"Liked\":4", "\"Liked\":\"4\""),
                                 QString(whole).replace("\"MID\":", "MID"), record(0, "小河")})
        EXPECT_FALSE(CreationData::parse(other)) << other.toStdString();
    // The fixed seed gives the same texts in each run. The results aren't looked at: what counts
    // is that parse() comes back from broken text.
    std::mt19937 random(1);
    for (int round = 0; round < 20000; ++round) {
        QString text;
        for (int length = int(random() % 60); length > 0; --length)
            text += QString(",:\"1x,:1")[int(random() % 8)];
        CreationData::parse(text);
    }
}

TEST(OlderWorks, APictureIsReadOnlyInsideTheUsersFolder)
{
    School school;
    const QString own = SeverLoad::LocalAllPaths + "/AllCretionPoster/1.jpg", other = Device::get().dataFolder() + "/other/1.jpg";
    const auto cover = [](const QString &file, const QString &poster = {}) {
        CreationData work;
        work.cre_PoserPath = file;
        work.cre_Poster = poster;
        return work.cover();
    };
    // A file path wins over the poster, and when it is refused the poster doesn't step in.
    EXPECT_EQ(cover(own, "a.jpg"), own);
    EXPECT_EQ(cover(other, "a.jpg"), "");
    EXPECT_EQ(cover(SeverLoad::LocalAllPaths + "/../other/1.jpg"), "");
    EXPECT_EQ(cover({}, "null"), "");
    // A poster that is a local path or a file address must not come out as one.
    for (const QString &poster : {other, "file://" + other})
        EXPECT_FALSE(cover({}, poster).startsWith('/') || cover({}, poster).startsWith("file:")) << poster.toStdString();
}

struct OlderWorksPage : testing::Test {
    // Declared first, since `folder` is initialised from it.
    CreationsSchool school;
    const QString folder = school.drafts().folder();

    void write(const QString &file, const QString &text)
    {
        base::writeFile((folder + '/' + file).toStdString(), text.toStdString());
    }
    /// The ids in the sheet.
    static QStringList rows()
    {
        QStringList ids;
        for (const CreationsData &row : ExcelAccess::SelectCreationTable("Sheet11"))
            ids += QString::number(row.cre_ID);
        return ids;
    }
    void open()
    {
        Pages::get().open("CretionCentron");
        school.settle();
    }
};

TEST_F(OlderWorksPage, RecordsBesideTodaysDraftsAreListedAndCopiedOnce)
{
    const auto draft = school.saveDraft("今天的草稿");
    WorksCache(SeverLoad::LocalAllPaths).write({draft});
    // Today's draft lies in the same folder. Its text is kept to show later that listing leaves
    // the file alone.
    const auto before = base::readFile(school.drafts().pathOf(draft.Id).toStdString());
    write("old/a.txt", record(1, "小河"));
    // The file's ending doesn't matter, and id 2 stands in two files but is listed and stored
    // once.
    write("b", record(2, "月光", "1"));
    write("copy.txt", record(2, "月光", "1"));
    open();
    EXPECT_TRUE(school.sees("小河") && school.sees("月光") && !school.sees("今天的草稿"));
    EXPECT_TRUE(school.sees("草稿 2020-01-02 08") && school.sees("发布 2021-03-04 10"));
    EXPECT_EQ(school.script<CretionCentron>()->works()->TotalItemCount(), 2);
    // readAll() puts the higher id first, and rows are added in that order.
    EXPECT_EQ(rows(), (QStringList{"2", "1"}));
    EXPECT_EQ(base::readFile(school.drafts().pathOf(draft.Id).toStdString()), before);
    school.shot("older-works");

    write("c.txt", record(3, "新作"));
    open();
    EXPECT_TRUE(school.sees("新作"));
    EXPECT_EQ(rows(), (QStringList{"2", "1"})); // only an empty sheet is filled

    ASSERT_TRUE(school.tap("新的创作"));
    ASSERT_TRUE(school.waitFor([] { return Scenes::get().isLoaded("game5"); }));
    SceneSwitch::returned(); // what else happens on the way back is the editor's test
    // Back from the editor the works come as 3, 2, 2, 1; only 3 has no row yet, so it is added at
    // the end.
    ASSERT_TRUE(school.waitFor([] { return rows() == QStringList{"2", "1", "3"}; }));
}

TEST_F(OlderWorksPage, WithoutANetworkTheSheetsRowsAreListedToo)
{
    write("a.txt", record(1, "小河"));
    // Work 2 exists only as a row, work 1 as a row and a file: two entries, not three.
    CreationData gone = CreationData::parse(record(2, "月光")).value();
    CreationData::addRows(ExcelAccess::path(), {gone, CreationData::parse(record(1, "小河")).value()}, true);
    Device::get().setReach(Device::None);
    open();
    EXPECT_TRUE(school.sees("小河") && school.sees("月光"));
    EXPECT_EQ(school.script<CretionCentron>()->works()->TotalItemCount(), 2);
}

TEST_F(OlderWorksPage, PublishingMarksWorksAndSendsNothing)
{
    write("a.txt", record(1, "小河"));
    open();
    ASSERT_TRUE(school.tap("发布创作") && school.tap("mark"));
    const auto marked = [&] { return school.script<CretionCentron>()->property("marked").value<QList<int>>(); };
    EXPECT_EQ(marked(), QList<int>{1});
    EXPECT_FALSE(school.sees("删除创作"));
    school.settle();
    school.shot("older-works-publishing");
    ASSERT_TRUE(school.tap("发布"));
    EXPECT_TRUE(school.waitFor(Texts::NotOpenYet));
    EXPECT_TRUE(school.waitFor("删除创作"));
    EXPECT_TRUE(marked().isEmpty());
}

TEST_F(OlderWorksPage, ADeletionTakesTheEntryTheRowAndTheRecordOfThatWork)
{
    write("a.txt", record(1, "小河"));
    // Both have the same name, so only the id can tell them apart.
    write("b.txt", record(2, "小河"));
    open();
    ASSERT_TRUE(school.tap("删除创作"));
    school.settle();
    school.shot("older-works-deleting");
    ASSERT_TRUE(school.tap("删除小河", true)); // the newest comes first
    ASSERT_TRUE(school.waitFor("确定要删除《小河》？"));
    school.settle();
    school.shot("older-works-question");

    // Offline OnSureClick() returns before it deletes, and the question stays open.
    Device::get().setReach(Device::None);
    ASSERT_TRUE(school.tap("删除") && school.waitFor(Texts::NoNetwork));
    EXPECT_TRUE(Pages::get().isOpen("RemoveCreationPage"));
    Device::get().setReach(Device::Lan);

    // The workbook can't be replaced: nothing goes, and the user is told.
    const QString workbook = ExcelAccess::path();
    const auto rowsBefore = rows();
    expectLog("can't read SingData.xlsx");
    // A folder with something in it takes the workbook's place. CreationData::remove() then throws
    // at the workbook, before it reaches the text records, so b.txt stays.
    ASSERT_TRUE(QFile::rename(workbook, workbook + ".kept") && QDir().mkpath(workbook + "/x"));
    ASSERT_TRUE(school.tap("删除") && school.waitFor("删除失败，请重试") && school.tap("知道了"));
    EXPECT_TRUE(QFile::exists(folder + "/b.txt"));
    EXPECT_EQ(school.script<CretionCentron>()->works()->TotalItemCount(), 2);
    ASSERT_TRUE(QDir(workbook).removeRecursively() && QFile::rename(workbook + ".kept", workbook));
    EXPECT_EQ(rowsBefore, (QStringList{"2", "1"}));

    ASSERT_TRUE(school.tap("删除"));
    // The page reloads only after the write has succeeded and Update() has seen `isRemoves`, so
    // the count is waited for.
    ASSERT_TRUE(school.waitFor([&] { return school.script<CretionCentron>()->works()->TotalItemCount() == 1; }));
    EXPECT_EQ(rows(), QStringList{"1"});
    EXPECT_TRUE(QFile::exists(folder + "/a.txt") && !QFile::exists(folder + "/b.txt"));
    EXPECT_TRUE(school.waitFor("删除创作")); // the delete mode has ended

    // Cancelling ends the delete mode as well, but the remaining row is still there.
    ASSERT_TRUE(school.tap("删除创作") && school.tap("删除小河") && school.tap("取消"));
    EXPECT_TRUE(school.waitFor("删除创作"));
    EXPECT_EQ(rows(), QStringList{"1"});
}
