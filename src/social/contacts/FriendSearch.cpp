#include "social/contacts/FriendSearch.h"

#include "engine/Pages.h"
#include "social/contacts/FrendAttribute.h"
#include "social/contacts/Friends.h"

static const PageEntry friendSearchPage{FriendSearch::PageName, "Social/FriendSearchPage"};

void FriendSearch::Awake()
{
    connect(&Friends::get(), &Friends::changed, this, [this] { Changed_Value(m_text); });
    Friends::get().ensureLoaded();
}

void FriendSearch::Changed_Value(const QString &text)
{
    m_text = text;
    const QString wanted = text.trimmed();
    QList<FoundFriend> found;
    for (const auto &entry : wanted.isEmpty() ? QList<im::FriendProfile>() : Friends::get().all()) {
        const auto &profile = entry.profile;
        if (profile.id.contains(wanted))
            found.append({profile.id, entry.showName(), profile.face, "ID " + profile.id});
        else if (profile.nickName.contains(wanted))
            found.append({profile.id, entry.showName(), profile.face, entry.remark.isEmpty() ? "" : "昵称 " + profile.nickName});
    }
    m_results.set(found);
}

void FriendSearch::click(const QString &userId)
{
    FrendAttribute::GetFriendInfo(userId);
    Pages::get().close(PageName);
}
