#include "social/contacts/FriendFinder.h"

#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "social/contacts/FrendAttribute.h"

static const PageEntry addMenu{FriendFinder::MenuName, "Social/AddMenu", Pages::Panel};
static const PageEntry addFriendPage{FriendFinder::PageName, "Social/AddFriendPage"};

void FriendFinder::bntFindFrend()
{
    constexpr int ShortestId = 9;
    const QString id = m_typed.trimmed();
    if (isBusy())
        return;
    if (id.size() < ShortestId)
        return EditorPages::OnProtmptPageShow(id.isEmpty() ? "请输入好友ID" : "查找不到该用户");
    Debugger::Log("好友添加ID：" + id.toStdString());
    setBusy(true);
    FrendAttribute::GetFriendInfo(id, this, [this](bool found) {
        setBusy(false);
        if (!found) // a mistyped id is quicker corrected than typed again
            return;
        m_typed.clear();
        emit typedChanged();
    });
}

QString FriendFinder::ownId() { return QString::number(SeverLoad::PianoUser.Id); }
