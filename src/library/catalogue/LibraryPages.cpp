#include "library/catalogue/LibraryPages.h"

#include "engine/Pages.h"
#include "library/catalogue/GridView.h"
#include "library/catalogue/MySongs.h"
#include "library/catalogue/PullRefttoRight.h"
#include "library/search/SousuoButton.h"
#include "library/textbooks/Course.h"
#include "shell/MusicSelect.h"

LibraryPages::LibraryPages()
{
    keep(s_labelChanged.subscribe([this] { emit labelChanged(); }));
    connect(&Pages::get(), &Pages::closed, this, &LibraryPages::noteReturnToTab);
}

void LibraryPages::noteReturnToTab()
{
    const PageBase *top = Pages::get().top();
    if (top && top == Pages::get().find(PullRefttoRight::PageName))
        sum = 0;
}

void LibraryPages::TypeMusic(const QString &name)
{
    s_label = name;
    s_labelChanged();
}

void LibraryPages::openSub(int number, const QString &label, const QString &page)
{
    pagenum = *sum;
    TypeMusic(label);
    // From one category to another the page stays where it is.
    if (page != GridView::PageName || !Pages::get().top() || Pages::get().top() != Pages::get().find(page))
        MusicSelect::ButtonScene(page);
    sum = number;
}

void LibraryPages::openCategory(int number, const char *label, const char *key)
{
    MusicTypeName = GridView::SelectTypeName = key;
    openSub(number, label, GridView::PageName);
}

void LibraryPages::wodeyuequClick()
{
    openSub(1, "MusicTagcollect", MySongs::PageName);
    pagenum = 2;
}

void LibraryPages::sousuoClick()
{
    const int from = sum;
    Pages::get().open(SousuoButton::PageName);
    pagenum = from;
    sum = 2;
}

void LibraryPages::jichuzhishiClick()
{
    TypeMusic("MusicTag");
    MusicSelect::ButtonScene(Course::PageName);
    sum = 9;
}
