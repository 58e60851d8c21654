#include "library/textbooks/Course.h"

#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "library/course/ScrollMenu.h"
#include "shell/EditorPages.h"
#include "webapi/LocalCache.h"

static const PageEntry shelfPage{Course::PageName, "Library/ShelfPage", Pages::InTab, Pages::KeepsState};

Course::Course()
{
    setAlwaysTicks(true);
    for (const Textbook &book : Textbook::all())
        m_books += new ShelfBook(this, book);
    m_book = m_books.first();
    connect(&Pages::get(), &Pages::closed, this, [this](const QString &name) {
        if (name == PageName)
            ReturnClick();
    });
    on(QK::WebAPI::Client::LocalCache::cleared, [this] { forgetDownloads(); });
    keep(SeverLoad::userChanged.subscribe([this] { forgetDownloads(); }));
}

void Course::forgetDownloads()
{
    for (ShelfBook *book : std::as_const(m_books))
        book->download()->forget();
}

void Course::openBook(int index)
{
    m_book = m_books.value(index, m_book);
    PersonName = m_book->textbook().author;
    PersonHead = m_book->authorPicture();
    m_book->open();
    emit bookChanged();
    setView(Book);
}

void Course::DownloadAll()
{
    if (Device::get().reach() == Device::None)
        return EditorPages::showNoNetwork();
    m_book->downloadAll();
}

void Course::OnPrefaceClick()
{
    if (!m_book->preface().isEmpty())
        setView(Preface);
}

void Course::openCourseMenu() { Pages::get().open(ScrollMenu::PageName); }

void Course::setView(View view)
{
    if (std::exchange(m_view, view) != view)
        emit viewChanged();
}
