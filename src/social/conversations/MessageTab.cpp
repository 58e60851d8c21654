#include "social/conversations/MessageTab.h"

#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "messaging/IMSDK.h"
#include "social/contacts/FiledFriends.h"
#include "social/contacts/FriendFinder.h"
#include "social/contacts/FriendSearch.h"
#include "social/contacts/Friends.h"
#include "social/conversations/ConversationList.h"
#include "social/conversations/MessData.h"
#include "social/game6manger.h"
#include "social/service/MessagingLogin.h"

static const PageEntry messageTabPage{MessageTab::PageName, "Social/MessageTabPage", Pages::Tab};

MessageTab::MessageTab()
{
    connect(&Friends::get(), &Friends::requestsChanged, this, &MessageTab::requestCountChanged);
    keep(SeverLoad::userChanged.subscribe([this] { m_chosen = {}; }));
}

void MessageTab::OnSousuo() { Pages::get().open(FriendSearch::PageName); }

void MessageTab::OnMailListUI() { Pages::get().open(FiledFriends::PageName); }

void MessageTab::OnWorkUI() { Pages::get().open(MessData::PageName); }

void MessageTab::AddClick() { Pages::get().open(FriendFinder::MenuName); }

void MessageTab::retry()
{
    MessagingLogin::tryAgain();
    ConversationList::get().load();
}

void MessageTab::openRow(int row)
{
    const im::Conversation conversation = ConversationList::get().rows().value(row).convInfo;
    game6manger::statrChat(conversation.conv, conversation.showName);
}

void MessageTab::ToolBoxIsShow(int row)
{
    m_chosen = ConversationList::get().rows().value(row).convInfo;
    emit toolBoxRequested();
}

void MessageTab::chatObjiectDelet()
{
    if (!m_chosen.conv.id.isEmpty())
        ConversationList::get().remove(m_chosen.conv);
}

int MessageTab::requestCount() const { return Friends::get().freadApplayNoDealSun(); }
