#pragma once
#include "webapi/ExcelAccess.h"

/// One of the user's works as the older page keeps them: a text record in the folder "AllCreate", which also holds today's
/// drafts, and a row of the workbook's "Sheet11". What reads or writes files here is for tasks.
struct CreationData : CreationsData {
    QString path; ///< its text record, if it has been read from one

    /// Nothing when the text is no such record.
    static std::optional<CreationData> parse(const QString &text);
    /// All text records in the folder, the newest work first.
    static QList<CreationData> readAll(const QString &folder);
    static QList<CreationData> readRows();
    /// Adds a row for each work that has none. With `onlyIntoEmpty` a sheet that has rows stays as it is.
    static void addRows(const QString &workbook, const QList<CreationData> &works, bool onlyIntoEmpty);
    /// Deletes the rows and then the text records with that id. Throws when it can't.
    static void remove(const QString &workbook, const QString &folder, int id);

    /// Its state and when it got there; nothing for a state that isn't known.
    QString note() const;
    /// An address for Picture.
    QString cover() const;

    /// The roles of a tile.
    template <class Visit> static void eachField(const CreationData &work, Visit &&visit)
    {
        const QString note = work.note(), cover = work.cover();
        visit("ID", work.cre_ID);
        visit("Name", work.cre_Name);
        visit("note", note);
        visit("cover", cover);
    }
};
