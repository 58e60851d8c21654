#include "teaching/subscriptions/MySubsure.h"

#include "teaching/subscriptions/Plans.h"

using QK::WebAPI::Client::SubscribeStatusEnum;

template <class Record> static MySubsircebeData commonItem(const Record &record, const char *type, int status)
{
    MySubsircebeData item;
    item.MS_ID = QString::number(record.ID);
    item.MS_TeachID = QString::number(record.TeacherID);
    item.MS_HeadImg = record.HeaderImg;
    item.MS_NickName = record.NickName;
    item.MS_Audit = QString::number(status);
    item.MS_CreateTime = record.CreateTime.toString(Qt::ISODate);
    item.MS_Type = type;
    return item;
}

MySubsircebeData MySubsure::itemOf(const QK::WebAPI::Client::ViewSubscribe &subscription)
{
    MySubsircebeData item = commonItem(subscription, Subscription, subscription.Status);
    item.MS_Duation = item.MS_Exprice = subscription.Expires.toString(Qt::ISODate);
    return item;
}

MySubsircebeData MySubsure::itemOf(const QK::WebAPI::Client::ViewSubscribeLog &application)
{
    MySubsircebeData item = commonItem(application, Application, application.Audit);
    item.MS_Duation = QString::number(application.Duration);
    return item;
}

std::optional<MySubsure> MySubsure::rowOf(const MySubsircebeData &item)
{
    MySubsure row;
    row.Nickname = item.MS_NickName;
    row.HeadImg = item.MS_HeadImg;
    if (item.MS_Type == Subscription) {
        row.audit = int(SubscribeStatusEnum::接受订阅);
        row.stateText = "已订阅";
        row.actionText = "退订说明"; // it can only be told why not
        if (const QDateTime expires = QDateTime::fromString(item.MS_Exprice, Qt::ISODate); expires.isValid()) {
            row.daysLeft = Plans::daysLeft(expires);
            row.detail = QStringLiteral("剩余时间%1天").arg(*row.daysLeft);
        }
        return row;
    }
    if (item.MS_Type != Application)
        return std::nullopt;
    row.ApplyID = item.MS_ID.toLongLong();
    row.audit = item.MS_Audit.toInt();
    row.detail = Plans::lengthText(item.MS_Duation.toInt());
    switch (SubscribeStatusEnum(row.audit)) {
    case SubscribeStatusEnum::接受订阅: return std::nullopt;
    case SubscribeStatusEnum::待审核: row.stateText = "申请中"; break;
    case SubscribeStatusEnum::拒绝订阅: row.stateText = "申请已被拒绝"; break;
    case SubscribeStatusEnum::取消订阅: row.stateText = "申请已取消"; break;
    case SubscribeStatusEnum::订阅过期: row.stateText = "已过期"; break;
    default: return row;
    }
    row.actionText = row.audit == int(SubscribeStatusEnum::待审核) ? "取消申请" : "删除";
    return row;
}
