#pragma once
#include "messaging/ToolBox.h"
#include "social/chat/ChatRoom.h"
#include "testing/School.h"

/// The messages of the open chat, the oldest first, with the last digit for each sender: "3 你好", "1 picture". One that
/// the service hasn't taken yet ends in "…".
inline QStringList chatLines(School &school)
{
    using enum im::ElemType;
    static const QMap<im::ElemType, QString> kinds{{Image, "picture"}, {Sound, "voice"}, {Video, "video"}, {File, "file"}};
    QStringList lines;
    if (auto *room = school.script<ChatRoom>())
        for (const ChatEntry &entry : room->history()->entries()) {
            const auto envelope = ToolBox::customMessage::of(entry.message.element);
            lines.prepend(entry.message.sender.id.right(1) + u' '
                          + (envelope ? envelope->data : kinds[entry.message.element.type])
                          + (entry.state == ChatEntry::Sent ? "" : "…"));
        }
    return lines;
}

/// The counts of the badges on the screen, from the top down.
inline QList<int> badges(School &school)
{
    QMultiMap<double, int> counts;
    std::function<void(QQuickItem *)> collect = [&](QQuickItem *item) {
        if (!item->isVisible())
            return;
        if (QByteArray(item->metaObject()->className()).startsWith("Badge_"))
            counts.insert(Pupil::middleOf(item).y(), item->property("count").toInt());
        std::ranges::for_each(item->childItems(), collect);
    };
    collect(school.window().contentItem());
    return counts.values();
}
