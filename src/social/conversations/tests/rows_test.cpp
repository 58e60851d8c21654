#include "account/SeverLoad.h"
#include "base/Files.h"
#include "messaging/ToolBox.h"
#include "social/IM.h"
#include "social/conversations/chatObjiet.h"
#include "testing/Log.h"

#include <QScopedValueRollback>
#include <QTemporaryDir>
#include <gtest/gtest.h>

using ToolBox::IM;

TEST(ConversationRow, TellsTheAgeOfItsLastMessage)
{
    const qint64 sentSec = QDateTime({2024, 3, 1}, {9, 30}).toSecsSinceEpoch(), day = 86400;
    chatObjiet row;
    EXPECT_EQ(row.dealIMTime(sentSec), "您已不再群聊中");
    row.convInfo.lastMessage.timeMs = sentSec * 1000;
    const std::pair<qint64, QString> cases[] = {{-90, "刚刚"},
                                                {59, "刚刚"},
                                                {60, "1分钟前"},
                                                {3900, "1小时前"},
                                                {2 * day + 10800, "2天前"},
                                                {30 * day - 1, "29天前"},
                                                {30 * day, "2024/03/01 09:30:00"}};
    for (const auto &[ageSec, text] : cases)
        EXPECT_EQ(row.dealIMTime(sentSec + ageSec), text);
}

TEST(ConversationRow, PreviewsEveryKindOfMessageOnOneLine)
{
    using Type = ToolBox::customMessageType;
    const auto custom = [](Type type, const QString &data) { return ToolBox::customMessage{type, data}.toElement(); };
    const auto plain = [](im::ElemType type) {
        im::Element element;
        element.type = type;
        element.data = "{no envelope";
        return element;
    };
    ToolBox::Work work;
    work.workName = "小星星";
    const std::pair<im::Element, QString> cases[] = {{custom(Type::Messge, "一\n二"), "一 二"},
                                                     {custom(Type::Work, work.toJson()), "[作业]小星星"},
                                                     {custom(Type::Work, ToolBox::Work().toJson()), "[作业]自由练习"},
                                                     {custom(Type::Work, "torn"), "[作业]"},
                                                     {custom(Type::Token, "通话结束"), "通话结束"},
                                                     {custom(Type(77), "%1"), "[未知]"},
                                                     {plain(im::ElemType::Custom), "[未知]"},
                                                     {plain(im::ElemType::Image), "[图片]"},
                                                     {plain(im::ElemType::Sound), "[语音]"},
                                                     {plain(im::ElemType::Video), "[视频]"},
                                                     {plain(im::ElemType::File), "[文件]"},
                                                     {plain(im::ElemType(77)), ""}};
    for (const auto &[element, text] : cases) {
        chatObjiet row;
        row.convInfo.lastMessage.element = element;
        EXPECT_EQ(row.preview(), text);
    }
}

TEST(ChatSettings, FileSizesAreCutToHundredths)
{
    const std::pair<qint64, QString> cases[] = {{0, "0B"},       {1023, "1023B"},      {1024, "1KB"},     {1025, "1KB"},
                                                {1536, "1.5KB"}, {123456, "120.56KB"}, {2000000, "1.9M"}, {1610612736, "1.5G"}};
    for (const auto &[bytes, text] : cases)
        EXPECT_EQ(IM::FileSizetoString(bytes), text);
}

TEST(ChatSettings, AreKeptForEachUserInAFileOfFixedForm)
{
    const QTemporaryDir folder;
    const QScopedValueRollback user(SeverLoad::LocalAllPaths, folder.filePath("first"));
    const std::string file = folder.filePath("first/IMConfigurationFile.txt").toStdString();
    IM::Get_IMConfigurationFile();
    for (const char *id : {"7", "7", "", "8"})
        IM::AddToppingMessge(id);
    IM::AddNoDisturbMessge("9");
    EXPECT_EQ(base::readFile(file), "\xEF\xBB\xBF"
                                    R"({"ToppingMessgeS":["7","8"],"NoDisturbMessgeS":["9"]})");

    SeverLoad::LocalAllPaths = folder.filePath("second");
    IM::Get_IMConfigurationFile();
    EXPECT_FALSE(IM::jungeIsToppingMessge("7"));
    SeverLoad::LocalAllPaths = folder.filePath("first");
    IM::Get_IMConfigurationFile();
    EXPECT_TRUE(IM::jungeIsToppingMessge("7") && IM::jungeIsNoDisturbMessge("9"));

    base::writeFile(file, R"({"ToppingMessgeS":["5"]})");
    IM::Get_IMConfigurationFile();
    EXPECT_EQ(IM::iMConfiguration.ToppingMessgeS, QStringList{"5"});

    base::writeFile(file, R"({"ToppingMessgeS":["5)");
    expectLog("set aside");
    IM::Get_IMConfigurationFile();
    EXPECT_FALSE(IM::jungeIsToppingMessge("5"));
}
