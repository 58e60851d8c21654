#include "older/live/LiveStreamings.h"

#include "engine/Pages.h"
#include "shell/EditorPages.h"

static const PageEntry liveStreamingsPage{"LiveStreamings", "Older/LiveStreamingsPage"};

void LiveStreamings::OnQuitClick() { Pages::get().close("LiveStreamings"); }

void LiveStreamings::OnAttentionClick()
{
    AttentionState = Followed;
    emit changed();
}

void LiveStreamings::AddFriend() { EditorPages::IntentShow("已发送好友请求", 1.25); }

void LiveStreamings::set(bool &field, bool value)
{
    field = value;
    emit changed();
}
