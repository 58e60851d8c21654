#pragma once
// The music that the server starts with: old melodies, engraved and played by our own generator.
#include "webapi/Records.h"

namespace music {

struct Song {
    QK::WebAPI::Client::Music record; // Title, Composer, Year, Level, Tags, BaseType, SID, StartTime, EndTime
    QString chapter;                  // within the textbook BaseType; empty for a song of the catalogue
    QByteArray score;                 // MusicXML, one element a line
    QByteArray playText;              // the same notes for the piano, 80 characters a line
    QByteArray poster;                // JPEG, square
};

/// All songs in the order of the catalogue. Made on call; the same each time.
QList<Song> songs();
/// The textbooks with their chapters in order.
QList<QK::WebAPI::Client::TextBooks> textbooks();

}
