#pragma once
#include "webapi/ExcelAccess.h"
#include "webapi/Records.h"

/// One row of my subscriptions: a subscription or an application as the workbook keeps it, and what is shown of that.
struct MySubsure {
    static constexpr const char *Subscription = "订阅", *Application = "申请"; ///< the values of MS_Type

    static MySubsircebeData itemOf(const QK::WebAPI::Client::ViewSubscribe &subscription);
    static MySubsircebeData itemOf(const QK::WebAPI::Client::ViewSubscribeLog &application);
    /// Nothing for an accepted application and for an item of an unknown kind.
    static std::optional<MySubsure> rowOf(const MySubsircebeData &item);

    QString Nickname, HeadImg;
    qint64 ApplyID = 0; ///< 0 for a subscription
    int audit = 0;      ///< a SubscribeStatusEnum: "accepted" for a subscription
    QString stateText;
    QString detail;     ///< the days that are left, or the plan that was applied for
    QString actionText; ///< of its button; empty when there is nothing to do
    std::optional<qint64> daysLeft;
    QK_FIELDS(Nickname, HeadImg, ApplyID, stateText, detail, actionText)
};
