#pragma once
#include "social/contacts/ServiceScript.h"

/// The form of a friend request, page "FriendRequest".
class AddFriendInput : public ServiceScript {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void btnAddFriendSrue(const QString &userId, const QString &IntroduceYourself, const QString &Remark);
};
