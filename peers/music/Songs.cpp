#include "Songs.h"

#include "Catalogue.h"
#include "Piece.h"

namespace music {
namespace {

Song make(const QString &text, int number)
{
    const Piece piece = parse(text);
    const std::vector<Stroke> strokes = play(piece);
    qint64 length = 0;
    for (const Bar &bar : piece.bars)
        length += bar.length();
    Song song;
    song.record.Title = piece.title;
    song.record.Composer = piece.composer;
    song.record.Year = piece.year;
    song.record.Level = piece.level;
    song.record.Tags = piece.tags;
    song.record.EndTime = piece.milliseconds(length);
    song.record.SID = QString("QF%1").arg(number, 4, 10, QChar('0'));
    song.score = engrave(piece);
    song.playText = playText(strokes);
    song.poster = poster(piece);
    return song;
}

}

QList<Song> songs()
{
    QList<Song> all;
    for (const auto &texts : {folkSongs(), classics(), ownPieces()})
        for (const QString &text : texts)
            all.append(make(text, all.size() + 1));
    for (const Chapter &chapter : chapters())
        for (const QString &text : chapter.pieces) {
            Song song = make(text, all.size() + 1);
            song.chapter = chapter.name;
            song.record.BaseType = chapter.book;
            song.record.Tags = chapter.name == "0" ? QString() : chapter.name; // so the course page finds its chapter
            all.append(song);
        }
    return all;
}

QList<QK::WebAPI::Client::TextBooks> textbooks()
{
    QList<QK::WebAPI::Client::TextBooks> books;
    for (const Chapter &chapter : chapters()) {
        if (books.isEmpty() || books.last().Name != chapter.book)
            books.append({chapter.book, QList<QString>()});
        if (chapter.name != "0")
            books.last().Chapter->append(chapter.name);
    }
    return books;
}

}
