#include "messaging/ToolBox.h"
#include "social/chat/ChatHistory.h"

#include <gtest/gtest.h>

namespace {
ChatEntry entryOf(const QString &name, qint64 id, qint64 timeMs, ChatEntry::State state = ChatEntry::Sent)
{
    ChatEntry entry;
    entry.message.id = id;
    entry.message.clientId = name;
    entry.message.timeMs = timeMs;
    entry.message.element = ToolBox::customMessage{ToolBox::customMessageType::Messge, name}.toElement();
    entry.state = state;
    return entry;
}

// From top to bottom, with "|" where a time stands.
QString shownOrder(const ChatHistory &history)
{
    QString order;
    for (int row = history.rowCount() - 1; row >= 0; --row)
        order += (history.index(row).data(ChatHistory::TimeText).toString().isEmpty() ? "" : "|")
                 + history.entries()[row].message.clientId;
    return order;
}
}

TEST(ChatHistory, EndsInTheOrderOfTheServiceWhateverComesFirst)
{
    ChatHistory history;
    history.put(entryOf("c", 3, 30));
    history.put(entryOf("x", 0, 31, ChatEntry::Sending));
    history.put(entryOf("y", 0, 31, ChatEntry::Sending));
    history.put(entryOf("z", 0, 32, ChatEntry::Sending));
    history.put(entryOf("d", 4, 40));
    EXPECT_EQ(shownOrder(history), "|cdxyz");
    history.put(entryOf("y", 5, 50)); // x still uploads
    EXPECT_EQ(shownOrder(history), "|cdyxz");
    history.put(entryOf("x", 0, 31, ChatEntry::Failed));
    history.put(entryOf("z", 6, 60));
    for (const ChatEntry &entry : {entryOf("c", 3, 30), entryOf("b", 2, 20), entryOf("a", 1, 20), entryOf("z", 6, 60)})
        history.put(entry);
    EXPECT_EQ(shownOrder(history), "|abcxdyz");

    history.put(entryOf("x", 0, 61 + ChatHistory::PauseMs, ChatEntry::Sending));
    EXPECT_EQ(shownOrder(history), "|abcdyz|x");
}

TEST(ChatHistory, AnotherSenderCannotReplaceAMessageByItsName)
{
    ChatHistory history;
    history.put(entryOf("x", 0, 1, ChatEntry::Failed));
    ChatEntry forged = entryOf("x", 1, 2);
    forged.message.sender.id = "666";
    history.put(forged);
    EXPECT_EQ(history.rowCount(), 2);
}

TEST(ChatHistory, TimesNameTheDayAsFarAsNeeded)
{
    const QDate today(2024, 3, 8);
    const std::pair<QDate, QString> cases[] = {{today, "09:05"},
                                               {{2024, 3, 7}, "昨天 09:05"},
                                               {{2024, 3, 3}, "星期日 09:05"},
                                               {{2024, 3, 1}, "3月1日 09:05"},
                                               {{2023, 12, 31}, "2023年12月31日 09:05"}};
    for (const auto &[day, text] : cases)
        EXPECT_EQ(ChatHistory::timeText({day, {9, 5}}, today), text);
}
