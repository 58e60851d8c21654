#include "library/textbooks/TextbookCache.h"

#include "shell/Load.h"
#include "webapi/FlieTool.h"
#include "webapi/SerializeDataManager.h"

using namespace QK::WebAPI::Client;

std::optional<TextbookCache::Songs> TextbookCache::stored(const Textbook &book) const
{
    Songs songs;
    for (const QString &part : book.parts()) {
        const auto more = storedPart(book.key, part);
        if (!more)
            return std::nullopt;
        songs += *more;
    }
    return songs.isEmpty() ? std::nullopt : std::optional(songs);
}

std::optional<TextbookCache::Songs> TextbookCache::fetch(const Textbook &book, Wanted wanted) const
{
    Songs songs;
    for (const QString &part : book.parts()) {
        auto more = wanted == MissingParts ? storedPart(book.key, part) : std::nullopt;
        if (!more || more->isEmpty())
            more = fetchPart(book.key, part);
        if (!more)
            return std::nullopt;
        songs += *more;
    }
    return songs;
}

void TextbookCache::WriteData() const
{
    for (const TextBooks &book : requestBooks()) {
        const QStringList chapters = book.Chapter.value_or(QStringList());
        for (const QString &part : chapters.isEmpty() ? QStringList{Textbook::WholeBook} : chapters)
            fetchPart(book.Name, part);
    }
    for (const Textbook &book : Textbook::all())
        if (book.graded)
            fetchPart(book.key, Textbook::WholeBook);
}

std::optional<TextbookCache::Songs> TextbookCache::request(const QString &key, const QString &part)
{
    return Fetched<Songs>(HttpApi::GetStudyMusicalXmlList(key, part)).value;
}

QList<TextBooks> TextbookCache::requestBooks()
{
    return Fetched<QList<TextBooks>>(HttpApi::GetStudyMusicalList()).value.value_or(QList<TextBooks>());
}

std::pair<QString, QString> TextbookCache::folderAndName(const QString &key, const QString &part) const
{
    if (part == Textbook::WholeBook)
        return {m_folder, key};
    return {ToolBox::FlieTool::PathOf(m_folder, key, {}), part};
}

std::optional<TextbookCache::Songs> TextbookCache::storedPart(const QString &key, const QString &part) const
{
    const auto [folder, name] = folderAndName(key, part);
    return SerializeDataManager::LoadOrSetAside<Songs>(folder, name);
}

std::optional<TextbookCache::Songs> TextbookCache::fetchPart(const QString &key, const QString &part) const
{
    auto songs = request(key, part);
    // A full disk must not keep the book from opening.
    if (songs && !base::CancelToken::current().cancelled())
        guarded("store",
                [&, place = folderAndName(key, part)] { SerializeDataManager::SaveData(place.first, place.second, *songs); });
    return songs;
}
