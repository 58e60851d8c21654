#include "webapi/FlieTool.h"
#include "webapi/Records.h"
#include "webapi/TimeTool.h"
#include "webapi/ToolImage.h"
#include "webapi/ToolWrite.h"

#include "base/Files.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>

#include <filesystem>

using namespace ToolBox;
using QK::WebAPI::Client::User;

TEST(ToolWrite, TextFilesOfAnyName)
{
    QTemporaryDir folder;
    const QString at = folder.path() + "/MusicSeach";
    for (const QString name : {"小星星", "../../逃", "AC/DC", "what?", ".", ""}) {
        ToolWrite::ClearData(at, name);
        EXPECT_TRUE(ToolWrite::ReadTextData(at, name).isNull()) << name.toStdString();
        ToolWrite::CreateTextFile(at, name, name);
        ToolWrite::CreateTextFile(at, name, "\n二");
        EXPECT_EQ(ToolWrite::ReadTextData(at, name), name + "\n二");
        ToolWrite::ClearData(at, name);
        EXPECT_EQ(ToolWrite::ReadTextData(at, name), "");
    }
    auto files = std::filesystem::recursive_directory_iterator(folder.path().toStdString());
    EXPECT_EQ(std::distance(begin(files), end(files)), 7); // the folder and one file for each name in it
}

TEST(ToolWrite, OlderPlainNamesAreStillFound)
{
    QTemporaryDir folder;
    const std::string older = folder.path().toStdString() + "/what?.txt";
    base::writeFile(older, "\xEF\xBB\xBFold");
    EXPECT_EQ(ToolWrite::ReadTextData(folder.path(), "what?"), "old");
    ToolWrite::ClearData(folder.path(), "what?");
    ToolWrite::CreateTextFile(folder.path(), "what?", "new");
    EXPECT_EQ(base::readFile(older), "new");
}

TEST(ToolWrite, RecordsFromPlainJson)
{
    QTemporaryDir folder;
    const QString path = folder.path() + "/a.txt";
    EXPECT_FALSE(ToolWrite::ReadTextData<QList<User>>(path));
    base::writeFile(path.toStdString(), "\xEF\xBB\xBF[{\"NickName\":\"小明\"}]");
    EXPECT_EQ(ToolWrite::ReadTextData<QList<User>>(path).value().at(0).NickName, "小明");
    base::writeFile(path.toStdString(), "[{");
    EXPECT_FALSE(ToolWrite::ReadTextData<QList<User>>(path));
    EXPECT_FALSE(ToolWrite::ReadTextData<QList<User>>(folder.path()));
}

TEST(ToolImage, WhiteKeys)
{
    const std::pair<int, int> keys[] = {{0, 0},  {1, 1},   {2, 101},  {3, 2},   {4, 3},   {14, 108},
                                        {15, 9}, {16, 10}, {17, 110}, {87, 51}, {88, 52}, {89, 152}};
    for (auto [key, index] : keys)
        EXPECT_EQ(ToolImage::KeyNumChange_colorAndIndex(key), index) << key;
}

TEST(ToolImage, Texts)
{
    EXPECT_EQ(ToolImage::floatToTime(3725), "01:02:05");
    EXPECT_EQ(ToolImage::floatToTime1(65.5f), "01:05:500");
    EXPECT_EQ(ToolImage::floatToTime1(3600.0625f), "00:00:062");
    EXPECT_EQ(ToolImage::floatToTime2(3.25f), "03:250");
    EXPECT_EQ(ToolImage::intToSring_fixedlength(7, 4), "0007");
    EXPECT_EQ(ToolImage::intToSring_fixedlength(12345, 4), "12345");
    EXPECT_EQ(ToolImage::intToSring_fixedlength(-5, 4), "00-5");
}

TEST(TimeTool, WholeDays)
{
    const QDateTime day(QDate(2024, 3, 1), QTime(0, 0));
    EXPECT_EQ(TimeTool::GetLeadTime(day, QDateTime(QDate(2024, 2, 28), QTime(12, 0))), 1);
    EXPECT_EQ(TimeTool::GetLeadTime(day, QDateTime(QDate(2024, 3, 2), QTime(23, 0))), -1);
    EXPECT_EQ(TimeTool::GetLeadTime(TimeTool::GetNowTime(), QDateTime::currentDateTime()), 0);
}

TEST(FlieTool, FilesOfAMovedFolderAreFoundUnlessTheirOldPathIsGood)
{
    QTemporaryDir folder;
    const QString old = folder.path() + "/old/138", present = folder.path() + "/new/138";
    for (const QString &path : {old + "/both.mp4", present + "/both.mp4", present + "/cache/moved.mp4"})
        base::writeFile(path.toStdString(), "film");
    const std::pair<QString, QString> cases[] = {
        {old + "/cache/moved.mp4", present + "/cache/moved.mp4"},
        {old + "/both.mp4", old + "/both.mp4"},
        {old + "/gone.mp4", present + "/gone.mp4"},
        {"/elsewhere/moved.mp4", "/elsewhere/moved.mp4"},
        {"", ""},
    };
    for (const auto &[stored, found] : cases)
        EXPECT_EQ(FlieTool::PresentPath(stored, present).toStdString(), found.toStdString());
}
