#pragma once
// Small text files of the user's folder: <folder>/<name>.txt, plain UTF-8.
#include "base/Event.h"
#include "webapi/Json.h"

class QImage;

/// The name may be anything that a person typed (see ToolBox::FlieTool::PathOf). Callable from every thread. All but
/// the JSON reader throw std::system_error when a file can't be read or written.
class ToolWrite {
public:
    /// Appends the text as it is, to a new file where there is none.
    static void CreateTextFile(const QString &file, const QString &fileName, const QString &strFileData);
    /// Empties the file; a missing one stays missing.
    static void ClearData(const QString &file, const QString &fileName);
    /// Null when the file is missing.
    static QString ReadTextData(const QString &filepath, const QString &fileName);

    /// A record or a list of them from a plain JSON file, by its full path. Nothing when the file is missing, can't be
    /// read or holds something else.
    template <class T> static std::optional<T> ReadTextData(const QString &filepat)
    {
        return QK::WebAPI::Client::fromJsonText<T>(readJsonFile(filepat));
    }

    // Older ones, which nothing calls.
    static void CreatTxt(const QString &path);           ///< an empty file, also where there was another
    static QString Texture2DToBase64(const QImage &t2d); ///< as JPEG
    /// Shows the picture `<path>/<mid>.jpg`, which is fetched from `Poster` when it isn't there. Shows a null picture without
    /// an address or a folder, and nothing when it can't be had. Blocks while it is fetched.
    static void IntentImages(const QString &path, const QString &Poster, const QString &mid,
                             const std::function<void(const QImage &)> &b);
    /// A line of text for the piano, from the main thread. The older text link takes it.
    static inline base::Event<const QString &> SendBytes;

private:
    static QByteArray readJsonFile(const QString &path);
};
