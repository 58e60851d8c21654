#pragma once
#include "library/textbooks/Textbook.h"
#include "webapi/OldRecords.h"

/// One row of a book's page: a chapter's heading or a song.
struct startpracticing {
    /// Values of `Datas::Parents`.
    enum Kind { ChapterSong, PlainSong, Heading };

    QString text_Text, Composer;
    QString level;
    bool isHeading = false;
    int number = 0; ///< a song's place in the book, from 1
    Datas music;
    QK_FIELDS(text_Text, Composer, level, isHeading, number)

    void DataInit(const Datas &data);
    /// Opens a song's page, with the open book's author and picture.
    void OnClick() const;

    /// The entries of a book: each chapter's heading, then the songs whose `Tags` name it. Without chapters, all songs.
    static QList<Datas> catData(const Textbook &book, const QList<QK::WebAPI::Client::Music> &songs);
    /// The entries for the folders of a book in `singFolder`: a heading for each, a song for each folder below it.
    static QList<Datas> localCharpter(const QString &singFolder, const QString &name);
};
