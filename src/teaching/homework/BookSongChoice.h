#pragma once
#include "engine/Statics.h"
#include "webapi/Records.h"

/// Two ways to choose a textbook's song by the label of its row, which no control uses: a row knows its song's id.
/// Both set SelectSing::SingID and the fields below, and change nothing when they find no song.
struct BookSongChoice {
    static inline UserStatic<QString> SingType, SingLevel; ///< the song's book, and the name of its level

    /// The first song of the catalogue with this title in that book.
    static void levelSelect(const QString &book, const QString &label);
    /// The last song of the plain JSON list "LABEL.txt" below the user's "MusicData".
    static void charpSelect(const QString &label);

private:
    static void take(const QK::WebAPI::Client::Music &song);
};
