#pragma once
#include <QDateTime>

/// What the pupil's and the teacher's pages of subscriptions share.
namespace Plans {

inline constexpr double NoticeSeconds = 1.5;

/// "三个月" for 90; empty for a number that is no SubscribeTypeEnum.
QString lengthText(int duration);
/// The whole days from today's midnight, truncated toward zero. The preference "CountDownTime" overrides the date.
qint64 daysLeft(const QDateTime &expires);

}
