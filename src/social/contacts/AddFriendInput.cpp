#include "social/contacts/AddFriendInput.h"

#include "engine/Pages.h"
#include "social/contacts/Friends.h"

static const PageEntry friendRequestPage{"FriendRequest", "Social/FriendRequestPage"};

void AddFriendInput::btnAddFriendSrue(const QString &userId, const QString &IntroduceYourself, const QString &Remark)
{
    if (isBusy())
        return;
    IMSDK::get().FriendshipAddFriend(userId, IntroduceYourself.trimmed(), Remark.trimmed(), whenDone<bool>([this, userId] {
                                         // When the other had asked as well, nothing is left to wait for.
                                         EditorPages::OnProtmptPageShow(Friends::get().panduanIsFrend(userId) ? "已添加"
                                                                                                              : "好友申请已发送");
                                         emit finished();
                                     }));
}
