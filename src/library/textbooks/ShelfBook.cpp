#include "library/textbooks/ShelfBook.h"

#include "account/SeverLoad.h"
#include "shell/EditorPages.h"

ShelfBook::ShelfBook(SceneScript *owner, const Textbook &book)
    : QObject(owner), m_book(book), m_load(owner), m_download(owner, book),
      m_wanted(std::make_shared<std::atomic<TextbookCache::Wanted>>(TextbookCache::MissingParts))
{
    // Without rows the page itself tells how the load ended.
    connect(&m_load, &LoadState::fetched, this, [this](bool well) {
        if (*m_wanted == TextbookCache::AllParts)
            EditorPages::IntentShow(well ? Texts::Updated : m_failedText, 1.5, well ? "check" : "cloud-off");
    });
}

void ShelfBook::open()
{
    if (m_load.isBusy() || m_load.state() == LoadState::Ready)
        return;
    *m_wanted = TextbookCache::MissingParts;
    const TextbookCache cache(SeverLoad::LocalAllPaths);
    m_load.start({.cached = [cache, book = m_book] { return cache.stored(book); },
                  .fetch = [cache, book = m_book, wanted = m_wanted] { return cache.fetch(book, *wanted); },
                  .show = [this](const auto &songs) { show(songs); },
                  .isEmpty = [this](const auto &) { return m_songCount == 0; },
                  .refresh = Load<TextbookCache::Songs>::NoFetch,
                  .patienceSeconds = TextbookCache::patienceSeconds(m_book)});
}

void ShelfBook::reload()
{
    if (m_load.isBusy())
        return;
    *m_wanted = m_load.state() == LoadState::Failed ? TextbookCache::MissingParts : TextbookCache::AllParts;
    m_load.reload();
}

void ShelfBook::openRow(int row) const
{
    if (row >= 0 && row < m_rows.all().size())
        m_rows.all()[row].OnClick();
}

void ShelfBook::show(const TextbookCache::Songs &songs)
{
    QList<startpracticing> rows;
    m_songCount = 0;
    for (const Datas &entry : startpracticing::catData(m_book, songs)) {
        startpracticing &row = rows.emplace_back();
        row.DataInit(entry);
        if (!row.isHeading)
            row.number = ++m_songCount;
    }
    m_rows.set(m_songCount ? rows : QList<startpracticing>());
    emit countChanged();
}
