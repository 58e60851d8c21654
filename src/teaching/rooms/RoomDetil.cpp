#include "teaching/rooms/RoomDetil.h"

#include "engine/Pages.h"
#include "library/catalogue/LibraryPages.h"
#include "shell/EditorPages.h"
#include "shell/MusicSelect.h"
#include "teaching/records/NowRoom.h"
#include "teaching/records/StudentPerson.h"
#include "teaching/rooms/RoomWindow.h"

static const PageEntry roomDetilPage{RoomDetil::PageName, "Teaching/RoomPage"};
static const PageEntry roomPromptPage{RoomPrompt::PageName, "Teaching/RoomPromptPage", Pages::Panel};

void RoomDetil::OnReturnClick()
{
    if (session())
        session()->leave();
    StudentExitClick();
}

void RoomDetil::OnDetailClick()
{
    if (!PianoHandle::isConnected())
        return EditorPages::showNoPiano(RoomNeedsPiano);
    if (!session())
        return;
    if (session()->isTeacher())
        NowRoom::init(session()->room(), session()->openingId());
    else
        StudentPerson::open(session()->openingId());
}

void RoomDetil::StudentExitClick() { Pages::get().close(PageName); }

void RoomPrompt::OnSureClick()
{
    if (EditorPages::BG) {
        EditorPages::BG->MusicPage();
        MusicSelect::ButtonScene({});
        LibraryPages::sum = 0;
    }
    // The room and the chat lie over the tabs.
    for (const QString &name : Pages::get().shown())
        if (const QQuickItem *page = Pages::get().find(name); page && page->property("placement").toInt() == Pages::Screen)
            Pages::get().close(name);
    EditorPages::RoomHide();
}
