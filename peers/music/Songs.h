#pragma once
// The music that the server starts with: old melodies, engraved and played by our own generator.
#include "peers/music/Piece.h"
#include "webapi/Records.h"

namespace music {

struct Song {
    QK::WebAPI::Client::Music record; // Title, Composer, Year, Level, Tags, BaseType, SID, StartTime, EndTime
    QString chapter;                  // within the textbook BaseType; empty for a song of the catalogue
    QByteArray score;                 // MusicXML, one element a line
    QByteArray playText;              // the same notes for the piano, 80 characters a line
    QByteArray poster;                // JPEG, square
};

/// All songs in the order of the catalogue, textbook pieces last. Made on call; the same each time.
QList<Song> songs();
/// Their records alone, which is far quicker.
QList<QK::WebAPI::Client::Music> records();
/// The notes of the song with this SID, to make a single file from (Piece.h).
std::optional<Piece> pieceOf(const QString &sid);
/// The first with this title.
std::optional<Piece> pieceTitled(const QString &title);
/// The textbooks with their chapters in order.
QList<QK::WebAPI::Client::TextBooks> textbooks();

}
