#include "social/groups/GroupMenberPreferb.h"

#include "engine/Pages.h"
#include "social/contacts/FrendAttribute.h"
#include "social/game6manger.h"
#include "social/groups/Groups.h"

static const PageEntry groupDetailsPage{GroupMenberPreferb::PageName, "Social/GroupDetailsPage"};
static const PageEntry groupMembersPage{GroupMenberPreferb::RolesPageName, "Social/GroupMembersPage"};

QList<MemberRow> GroupMenberPreferb::rowsOf(const QList<im::Member> &members, im::Role myRole)
{
    using im::Role;
    QList<MemberRow> owners, admins, others;
    for (const auto &member : members) {
        const bool isAdmin = member.role == Role::Admin, isOwner = member.role == Role::Owner;
        MemberRow row;
        row.userId = member.profile.id;
        row.name = member.profile.nickName;
        row.face = member.profile.face;
        row.roleText = isOwner ? "群主" : isAdmin ? "管理员" : "成员";
        row.ordinary = !isOwner && !isAdmin;
        if (myRole == Role::Owner && !isOwner)
            row.roleAction = isAdmin ? "取消管理员" : "设置为管理员";
        row.removable = myRole >= Role::Admin && member.role < myRole;

        if (isAdmin)
            admins.prepend(row);
        else
            (isOwner ? owners : others).append(row);
    }
    return owners + admins + others;
}

void GroupMenberPreferb::Awake()
{
    GroupScript::Awake();
    connect(this, &GroupScript::groupChanged, this, &GroupMenberPreferb::showRows);
    connect(&m_load, &LoadState::fetched, this, &GroupScript::groupChanged);
    connect(&IMSDK::get(), &IMSDK::GroupTipsEvent, this, [this](const im::Group &changed) {
        if (changed.id == groupId())
            m_load.reload();
    });
    connect(&IMSDK::get(), &IMSDK::reloadNeeded, &m_load, &LoadState::reload);
    m_load.reload();
}

void GroupMenberPreferb::askMembers()
{
    IMSDK::get().GroupGetMemberInfoList(groupId(), m_load.then<QList<im::Member>>([this](const auto &members) {
        memberInfoList = members;
        return true;
    }));
}

void GroupMenberPreferb::showRows()
{
    // Rows keep their places while the page is open: no button may slip away from under the finger.
    QHash<QString, qsizetype> places;
    for (const MemberRow &row : m_rows.all())
        places.insert(row.userId, places.size());
    auto rows = rowsOf(memberInfoList, group().myRole);
    std::ranges::stable_sort(rows, {}, [&](const MemberRow &row) { return places.value(row.userId, places.size()); });
    m_rows.set(rows.mid(0, m_mostRows > 0 ? m_mostRows : -1));
}

const im::Member *GroupMenberPreferb::find(const QString &userId) const
{
    const auto member = std::ranges::find(memberInfoList, userId, [](const im::Member &one) { return one.profile.id; });
    return member == memberInfoList.end() ? nullptr : &*member;
}

void GroupMenberPreferb::onClick(const QString &userId)
{
    if (const auto *member = find(userId); member && userId != IMSDK::get().userid())
        FrendAttribute::DealFriendInfo(member->profile);
}

void GroupMenberPreferb::setRole(const QString &userId)
{
    const auto *member = find(userId);
    if (!member || member->role == im::Role::Owner)
        return;
    const auto role = member->role == im::Role::Admin ? im::Role::Member : im::Role::Admin;
    IMSDK::get().setGroupMemberRole(groupId(), userId, role, whenDone({}));
}

void GroupMenberPreferb::kickGroupMember(const QString &userId) { IMSDK::get().kickGroupMember(groupId(), userId, whenDone({})); }

void GroupMenberPreferb::RetrunGroup()
{
    if (isBusy())
        return;
    // The report that the user has left comes before the answer, and has closed this page by then.
    auto then = whenDone({});
    then.call = [tell = then.call, chat = im::Conv::group(groupId())](const auto &answer) {
        tell(answer);
        if (answer && game6manger::openChat() == chat)
            game6manger::ChatCloes();
    };
    Groups::get().RetrunGroup(groupId(), then);
}
