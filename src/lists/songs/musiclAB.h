#pragma once
#include "webapi/Records.h"

/// One song row of the library's lists: a record of the catalogue and what a cell and the song page need of it.
struct musiclAB {
    using Music = QK::WebAPI::Client::Music;
    static constexpr qint64 HistoryId = -1; ///< the `sing_id` of an entry of the search history

    int ID = 0; ///< its place in the backing list of the list that shows it
    QString MusicComposer, MusicTitle;
    QString path;  ///< a poster on the device, for rows made from a song folder
    QString level; ///< "1" to "4"
    QString name;  ///< the key of its first category; null when it has none
    qint64 sing_id = 0;
    QString MusicTages, MusicPoster, MusicXml;
    QString MusicVideo; ///< "" and "0" mean none
    int MusicXmlSecretCode = 0;
    QString MusicText; ///< the play text; without one the piano can't play the song
    QString MusicPath; ///< the server's folder, to which each file name is appended
    bool mChecked = false;
    Music Musics;
    QK_FIELDS(ID, MusicComposer, MusicTitle, path, level, name, sing_id, MusicTages, MusicPoster, MusicXml, MusicVideo,
              MusicXmlSecretCode, MusicText, MusicPath, mChecked, Musics)

    static musiclAB of(const Music &song);
    /// For a Picture; empty when the song has no poster.
    QString posterAddress() const;
};

/// The words of the catalogue.
struct Dict {
    /// Every tag key with its label.
    static const QList<std::pair<QString, QString>> TagDict;
    /// The tags that are categories. A song's `name` is the first of them that it has.
    static const QStringList Categories;

    /// Empty for an unknown key.
    static QString tagLabel(const QString &key);
    /// "初级" for 1 and so on; empty for an unknown level.
    static QString levelLabel(int level);
    /// The names of the category folders for a song's tags, each followed by a comma; null when there is none.
    static QString Tags(const QString &tags);
};
