#include "social/groups/MemberHeads.h"

#include "messaging/IMSDK.h"

namespace {

MemberHead headOf(const im::Member &member)
{
    return {member.profile.id.toLongLong(),           {}, member.profile.nickName, member.profile.face, int(member.role),
            QString::number(member.joinTimeMs / 1000)};
}

}

void MemberHeads::setGroupId(const QString &id)
{
    if (id == m_groupId)
        return;
    m_groupId = id;
    DealGroupMenberList({});
    emit groupIdChanged();
}

void MemberHeads::refresh()
{
    if (m_groupId.isEmpty())
        return;
    IMSDK::get().latestMembers(m_groupId, MostHeads, {this, [this, id = m_groupId](const auto &answer) {
                                                          if (answer && id == m_groupId)
                                                              DealGroupMenberList(answer.data);
                                                      }});
}

void MemberHeads::DealGroupMenberList(const QList<im::Member> &members)
{
    QList<MemberHead> heads;
    m_myRole = 0;
    for (auto member = members.rbegin(); member != members.rend(); ++member) {
        if (member->role != im::Role::Owner && heads.size() < MostHeads)
            heads.append(headOf(*member));
        if (member->profile.id == IMSDK::get().userid())
            m_myRole = int(member->role);
    }
    m_heads.set(heads);
    emit membersChanged();
}
