#pragma once
#include <QStringList>

/// One of the nine books on the shelf. Its songs come from the server; all else about it is fixed.
struct Textbook {
    static constexpr const char *WholeBook = "0"; ///< in place of a chapter's name
    static constexpr const char *NoAuthor = "无";

    QString key;       ///< its name for the server, the cache and `Music.BaseType`
    QString title;     ///< on its page
    QString shortName; ///< on the shelf
    QString author;
    QString pictures;          ///< what the names of its two picture files end in
    int isPreface = 0;         ///< picks its preface, see teachpergab
    QStringList chapters = {}; ///< none for a plain list of songs
    bool graded = false;       ///< an examination book: it has chapters, but comes as one list

    /// In the order of the shelf.
    static const QList<Textbook> &all();

    /// The chapters that are fetched and stored one by one; else just WholeBook.
    QStringList parts() const { return chapters.isEmpty() || graded ? QStringList{WholeBook} : chapters; }
    bool hasAuthor() const { return author != NoAuthor; }
    QString cover() const { return "qrc:/qml/Library/cover-" + pictures + ".jpg"; }
    QString authorPicture() const { return "qrc:/qml/Library/author-" + pictures + ".jpg"; }
};
