#pragma once
#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "testing/School.h"
#include "webapi/SubscribeApi.h"

/// A school in which a test can act for any of the sample accounts, which are counted from 1.
struct TeacherSchool : School {
    using School::School;

    static constexpr qint64 idOf(int account) { return 100000000 + account; }

    /// The web calls that follow are this account's; the app's screens stay those of its own user.
    static QK::WebAPI::Client::User actAs(int account)
    {
        const QString telephone = "1380000000" + QString::number(account);
        return QK::WebAPI::Client::HttpApi::Login({"piano123", telephone, {}}).value().PAUser.value();
    }
    /// Opens the page anew and waits for what it loads.
    void open(const QString &page)
    {
        Pages::get().open(page);
        settle();
    }
    void look(const QString &name)
    {
        settle();
        shot(name);
    }
};
