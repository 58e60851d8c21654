#include "social/conversations/MessData.h"

#include "engine/Pages.h"
#include "social/game6manger.h"
#include "teaching/homework/PerSons.h"

static const PageEntry messageHubPage{"WorkUI", "Social/MessageHubPage", Pages::InTab};

void MessData::PageTrue(const QString &names)
{
    for (const QString page : {"PerSonCen", "MyAlbum"})
        if (page == names)
            Pages::get().open(page);
        else
            Pages::get().close(page);
}

void MessData::OnWorkClick()
{
    PerSons::isStartWork = true;
    PageTrue("PerSonCen");
}

void MessData::OnReturnsClick()
{
    Pages::get().close("WorkUI");
    game6manger::retrun();
}
