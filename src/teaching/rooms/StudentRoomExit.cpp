#include "teaching/rooms/StudentRoomExit.h"

#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "shell/EditorPages.h"
#include "teaching/rooms/PracticeSession.h"

static const PageEntry roomSummaryPage{StudentRoomExit::PageName, "Teaching/RoomSummaryPage"};

QString StudentRoomExit::head() { return SeverLoad::PianoUser.HeaderImg; }

QString StudentRoomExit::userNickname() { return SeverLoad::PianoUser.NickName; }

void StudentRoomExit::OnEndPractiseClick()
{
    if (m_saving || !PracticeSession::instance)
        return;
    setSaving(true);
    PracticeSession::instance->closeRecord([page = QPointer(this)](bool closed) {
        if (!closed)
            EditorPages::OnProtmptPageShow("保存失败");
        if (!page)
            return;
        page->setSaving(false);
        if (closed)
            OnReturnClick();
    });
}

void StudentRoomExit::OnReturnClick() { Pages::get().close(PageName); }

void StudentRoomExit::setSaving(bool saving)
{
    m_saving = saving;
    emit savingChanged();
}
