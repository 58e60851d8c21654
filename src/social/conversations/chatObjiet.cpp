#include "social/conversations/chatObjiet.h"

#include "social/IM.h"
#include "social/Outbox.h"

bool chatObjiet::isPinned() const { return !convInfo.conv.isGroup() && ToolBox::IM::jungeIsToppingMessge(convInfo.conv.id); }

bool chatObjiet::isMuted() const { return !convInfo.conv.isGroup() && ToolBox::IM::jungeIsNoDisturbMessge(convInfo.conv.id); }

const im::Message &chatObjiet::newest() const
{
    const im::Message &last = convInfo.lastMessage, *unsent = Outbox::get().newestOf(convInfo.conv);
    const bool isOutside = last.timeMs == 0;
    return unsent && !isOutside && unsent->timeMs >= last.timeMs ? *unsent : last;
}

QString chatObjiet::preview() const
{
    constexpr int MoreThanALine = 200; // a whole long message would be laid out for nothing
    const im::Message &last = newest();
    if (last.element.type == im::ElemType::None && last.timeMs != 0)
        return JustJoined;
    return ToolBox::IM::messgeToShow(last.element).left(MoreThanALine).simplified();
}

QString chatObjiet::dealIMTime(qint64 serverTimeSec) const
{
    using namespace std::chrono_literals;
    using std::chrono::days;
    const qint64 lastMs = newest().timeMs;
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
        const im::Message &newest = row.newest();
        return std::tuple(row.isPinned(), newest.timeMs, newest.id);
    };
    return rank(*this) > rank(other);
}
