#include "social/conversations/chatObjiet.h"

#include "social/IM.h"

bool chatObjiet::isPinned() const { return !convInfo.conv.isGroup() && ToolBox::IM::jungeIsToppingMessge(convInfo.conv.id); }

bool chatObjiet::isMuted() const { return !convInfo.conv.isGroup() && ToolBox::IM::jungeIsNoDisturbMessge(convInfo.conv.id); }

QString chatObjiet::preview() const
{
    constexpr int MoreThanALine = 200; // a whole long message would be laid out for nothing
    return ToolBox::IM::messgeToShow(convInfo.lastMessage.element).left(MoreThanALine).simplified();
}

QString chatObjiet::dealIMTime(qint64 serverTimeSec) const
{
    using namespace std::chrono_literals;
    using std::chrono::days;
    const qint64 lastMs = convInfo.lastMessage.timeMs;
    if (lastMs == 0)
        return NotInGroup;
    const std::chrono::seconds age(serverTimeSec - lastMs / 1000);
    if (age >= days(30))
        return QDateTime::fromMSecsSinceEpoch(lastMs).toString("yyyy/MM/dd HH:mm:ss");
    if (age >= days(1))
        return QString("%1天前").arg(age / days(1));
    if (age >= 1h)
        return QString("%1小时前").arg(age / 1h);
    return age >= 1min ? QString("%1分钟前").arg(age / 1min) : "刚刚";
}

bool chatObjiet::standsAbove(const chatObjiet &other) const
{
    const auto rank = [](const chatObjiet &row) {
        return std::tuple(row.isPinned(), row.convInfo.lastMessage.timeMs, row.convInfo.lastMessage.id);
    };
    return rank(*this) > rank(other);
}
