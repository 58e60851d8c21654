#include "library/catalogue/LibraryPages.h"

#include "engine/Pages.h"
#include "library/catalogue/GridView.h"
#include "shell/MusicSelect.h"

LibraryPages::LibraryPages()
{
    keep(s_labelChanged.subscribe([this] { emit labelChanged(); }));
    connect(&Pages::get(), &Pages::closed, this, &LibraryPages::noteReturnToTab);
}

void LibraryPages::noteReturnToTab()
{
    const PageBase *top = Pages::get().top();
    if (top && top == Pages::get().find(TabName))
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
    if (page != CategoryPage || !Pages::get().top() || Pages::get().top() != Pages::get().find(page))
        MusicSelect::ButtonScene(page);
    sum = number;
}

void LibraryPages::openCategory(int number, const char *label, const char *key)
{
    MusicTypeName = GridView::SelectTypeName = key;
    openSub(number, label, CategoryPage);
}

void LibraryPages::wodeyuequClick()
{
    openSub(1, "MusicTagcollect", "wodeyuequChild");
    pagenum = 2;
}

void LibraryPages::sousuoClick()
{
    const int from = sum;
    Pages::get().open(SearchPage);
    pagenum = from;
    sum = 2;
}

void LibraryPages::jichuzhishiClick()
{
    TypeMusic("MusicTag");
    MusicSelect::ButtonScene("jiaochengChild");
    sum = 9;
}
