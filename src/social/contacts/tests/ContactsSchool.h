#pragma once
#include "engine/Pages.h"
#include "shell/EditorPages.h"
#include "social/contacts/Friends.h"
#include "social/groups/Groups.h"
#include "testing/Peer.h"

#include <QAbstractItemModel>
#include <gtest/gtest.h>

/// The app with messaging, once its friends and groups are there. The first teacher is a friend of the pupils 3 to 6, and
/// owns their class group.
struct ContactsSchool : School {
    static inline const QString ClassId = "100000001chat1";

    explicit ContactsSchool(const QString &telephone = "13800000003", QSize screen = {1242, 2688})
        : School({.telephone = telephone, .screen = screen, .messaging = true})
    {
        EXPECT_TRUE(waitInRealTime([] { return Friends::get().load()->hasValue() && Groups::get().load()->hasValue(); }));
    }

    void open(const QString &page, const QVariantMap &properties = {})
    {
        Pages::get().open(page, properties);
        settle();
    }
    void look(const QString &name)
    {
        settle();
        shot(name);
    }
    bool waitUntilClosed(const QString &page)
    {
        return waitFor([&] { return !Pages::get().isOpen(page); });
    }
    /// Waits for the app-wide prompt, closes it, and gives its text.
    QString takePrompt()
    {
        if (!waitFor([] { return EditorPages::instance->shown().contains("ProtmptPage"); }))
            return {};
        const QString text = EditorPages::instance->prompt();
        EditorPages::HintHide2();
        run(0.4);
        return text;
    }

    bool isAskedBy(Peer &peer, const QString &wording = {})
    {
        return bool(peer.ask<bool>([&](auto then) { peer.im.FriendshipAddFriend(IMSDK::get().userid(), wording, {}, then); }));
    }
    bool befriend(Peer &peer)
    {
        const bool asked = isAskedBy(peer);
        IMSDK::get().FriendshipHandleFriendAddRequest(peer.im.userid(), true);
        return asked && waitFor([&] { return Friends::get().panduanIsFrend(peer.im.userid()); });
    }
};

/// One field of all rows of a model.
inline QStringList columnOf(const QAbstractItemModel *model, const char *field)
{
    QStringList values;
    for (int row = 0; row < model->rowCount(); ++row)
        values.append(model->data(model->index(row, 0), model->roleNames().key(field)).toString());
    return values;
}
