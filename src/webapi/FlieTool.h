#pragma once
#include <QString>

namespace ToolBox {

/// Folders and files of the device, by full path. Callable from every thread.
class FlieTool {
public:
    /// Creates the folder and its parents where missing. Throws std::system_error when it can't.
    static void CreateDirectroryOfFile(const QString &filePath);
    static bool JugeFileIsHave(const QString &filePath);
    /// Blocks until the file is there or has failed.
    static bool Download(const QString &url, const QString &localpath);
    /// Writes a new text file. False when there is one already, or it can't be written.
    static bool CreatFlie(const QString &path, const QString &data);

    /// The path of a file in the folder that is named by any text (a search, a nickname, a title), with the ending
    /// ".txt", ".jpg" and so on. Never outside the folder. Files that were once named by the plain text are still found.
    static QString PathOf(const QString &folder, const QString &text, const QString &ending);

    /// Records name files by their whole path, which ends when the app's folder is moved. Unless the file is there, gives
    /// the path that it has, or would have, in the user's present folder.
    static QString PresentPath(const QString &stored, const QString &userFolder);
};

}
