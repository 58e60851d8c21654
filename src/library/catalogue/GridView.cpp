#include "library/catalogue/GridView.h"

#include "engine/Pages.h"
#include "library/catalogue/LibraryPages.h"

static const PageEntry categoryPage{GridView::PageName, "Library/CategoryPage", Pages::InTab};

DataSouresMrg4::DataSouresMrg4(SceneScript *owner)
    : CatalogueSource(owner, {.firstWindow = All,
                              .takes = [](const musiclAB &song) { return song.MusicTages.contains(*GridView::SelectTypeName); },
                              .adapt = [](musiclAB &song) { song.name = *GridView::SelectTypeName; }})
{}

QString GridView::title() const
{
    return *SelectTypeName == "autoplay" ? "自动演奏" : Dict::tagLabel(SelectTypeName); // the one category without a label
}

void GridView::Update(double)
{
    if (!LibraryPages::MusicTypeName->isEmpty())
        showCategory();
}

void GridView::showCategory()
{
    LibraryPages::MusicTypeName.take();
    m_songs.Init();
    emit categoryChanged();
}
