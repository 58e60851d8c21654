#pragma once
#include <QString>

/// The scores that lie on the device in "Sing/<category>/.../<title>/" and that the workbook's "Sheet1" lists.
namespace SongFolderScore {

enum Card { Practice, Exam }; ///< the exam card searches one category more

/// The score's text, or nothing. Notes the folder in the song's row. The first missing category ends the search.
/// Blocks: for a task.
QString find(const QString &title, const QString &mid, Card card);

}
