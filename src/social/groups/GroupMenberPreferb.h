#pragma once
#include "engine/RecordList.h"
#include "social/contacts/ServiceLoad.h"
#include "social/groups/GroupScript.h"

struct MemberRow {
    QString userId, name, face;
    QString roleText;
    bool ordinary = true; ///< neither owner nor admin
    QString roleAction;   ///< the words of the button that changes the role; empty when the user may not
    bool removable = false;
    QK_FIELDS(userId, name, face, roleText, ordinary, roleAction, removable)
};

/// The members of a group and what the user may do with them: on the pages "GroupDetails" and "GroupSetUI".
class GroupMenberPreferb : public GroupScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(LoadState *load READ load CONSTANT)
    /// At most so many rows; 0 for all.
    Q_PROPERTY(int mostRows MEMBER m_mostRows NOTIFY mostRowsChanged)
    Q_PROPERTY(int memberCount READ memberCount NOTIFY groupChanged)
    Q_PROPERTY(QString myNameCard READ myNameCard NOTIFY groupChanged)
public:
    static constexpr const char *PageName = "GroupDetails", *RolesPageName = "GroupSetUI";

    static inline base::Event<const QString &> practiceHistoryWanted; ///< of this group

    /// The owner, the admins from the last to join to the first, then the others as they joined.
    static QList<MemberRow> rowsOf(const QList<im::Member> &members, im::Role myRole);

    void Awake() override;

    /// Opens the card of another member.
    Q_INVOKABLE void onClick(const QString &userId);
    /// Makes a member an admin, or an admin a member.
    Q_INVOKABLE void setRole(const QString &userId);
    Q_INVOKABLE void kickGroupMember(const QString &userId);
    /// Dissolves or quits the group, and closes its chat.
    Q_INVOKABLE void RetrunGroup();
    Q_INVOKABLE void openPracticeHistory() { practiceHistoryWanted.raise(groupId()); }

    RecordList<MemberRow> *rows() { return &m_rows; }
    LoadState *load() { return &m_load; }
    int memberCount() const { return m_load.hasValue() ? int(memberInfoList.size()) : group().memberCount; }
    static QString myNameCard() { return IMSDK::get().me().nickName; }

signals:
    void mostRowsChanged();

private:
    void askMembers();
    void showRows();
    const im::Member *find(const QString &userId) const;

    QList<im::Member> memberInfoList;
    RecordList<MemberRow> m_rows;
    int m_mostRows = 0;
    ServiceLoad m_load{this, [this] { askMembers(); }};
};
