#pragma once
#include "library/textbooks/Textbook.h"
#include "webapi/Records.h"

/// The textbooks' song lists in one user's folder: "MusicData/<book>.txt" for a whole book, and
/// "MusicData/<book>/<chapter>.txt" for a chapter. Its operations block: they are for tasks.
class TextbookCache {
public:
    using Songs = QList<QK::WebAPI::Client::Music>;
    enum Wanted { MissingParts, AllParts };
    static constexpr double RequestSeconds = 30;

    explicit TextbookCache(const QString &userFolder) : m_folder(userFolder + "/MusicData") {}

    /// Nothing unless every part of the book is stored, and there is a song in them.
    std::optional<Songs> stored(const Textbook &book) const;
    /// The book's songs, after fetching and storing parts. Nothing when a fetch fails; the parts before it stay stored.
    std::optional<Songs> fetch(const Textbook &book, Wanted wanted) const;
    /// For fetch(): each part is a request of its own, and a slow line takes its time for every one.
    static double patienceSeconds(const Textbook &book) { return RequestSeconds * double(book.parts().size()); }
    /// Fetches and stores every book that the server lists, and the graded ones. What fails is skipped.
    void WriteData() const;

    /// One chapter or Textbook::WholeBook from the server, without storing it.
    static std::optional<Songs> request(const QString &key, const QString &part);
    /// The books that the server lists; none when it doesn't answer.
    static QList<QK::WebAPI::Client::TextBooks> requestBooks();

private:
    std::pair<QString, QString> folderAndName(const QString &key, const QString &part) const;
    std::optional<Songs> storedPart(const QString &key, const QString &part) const;
    std::optional<Songs> fetchPart(const QString &key, const QString &part) const;

    QString m_folder;
};
