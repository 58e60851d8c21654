#include "teaching/subscriptions/Plans.h"

#include "engine/Preferences.h"
#include "webapi/Records.h"
#include "webapi/TimeTool.h"

QString Plans::lengthText(int duration)
{
    using Plan = QK::WebAPI::Client::SubscribeTypeEnum;
    switch (Plan(duration)) {
    case Plan::体验课: return "七天免费试用";
    case Plan::月: return "一个月";
    case Plan::季: return "三个月";
    case Plan::半年: return "半年";
    case Plan::年: return "一年";
    default: return {};
    }
}

qint64 Plans::daysLeft(const QDateTime &expires)
{
    const QDateTime preferred = QDateTime::fromString(Preferences::text("CountDownTime"), Qt::ISODate);
    return TimeTool::GetLeadTime(preferred.isValid() ? preferred : expires, TimeTool::GetNowTime());
}
