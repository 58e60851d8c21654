#pragma once
// The file dialogs. Each opens the FilePicker, and answers later by its callback unless `owner` is gone. Main thread.
#include "base/Singleton.h"

#include <QObject>
#include <QStringList>

#include <functional>

/// What a file dialog asks for.
struct OpenFileDlg {
    QString title;
    QStringList filter; ///< name patterns, as "*.txt"
    QString initialDir = {};
};

class OpenFileDialog {
public:
    /// Answers with the full path, or with an empty text when the user backs out.
    using Answer = std::function<void(const QString &file)>;
    static void GetOpenFileName(const OpenFileDlg &ofd, QObject *owner, Answer answer);
    static void GetOpenFileName1(const OpenFileDlg &ofd, QObject *owner, Answer answer) { GetOpenFileName(ofd, owner, answer); }
};

/// The browser for files of any kind. It gives no answer when the user backs out.
class AndroidFileSystem : public QObject, public Singleton<AndroidFileSystem> {
public:
    void OpenFileWindow(OpenFileDialog::Answer onSelectCall);
    /// The browser's answer, for the last callback given.
    void FilePath(const QString &filePath);
    /// Opens the file in the system's viewer.
    static void OpenFile(const QString &filePath);

private:
    OpenFileDialog::Answer m_onSelectCall;
};

/// Pictures, texts, folders and other files for the chat.
class OpenFileMgr : public Singleton<OpenFileMgr> {
public:
    static OpenFileMgr &GetInstance() { return Instance(); }
    static inline QString BaseAndroidPath;

    static void OpenImagefile(QObject *owner, OpenFileDialog::Answer answer);
    /// Answers with the path of a zip of the chosen text, its name up to the first "." and its size in bytes; with an empty
    /// list when the user backs out or the zip can't be made.
    static void OpenFilefile(QObject *owner, std::function<void(const QStringList &)> answer);
    /// Chooses a folder.
    static void fill(QObject *owner, OpenFileDialog::Answer answer);
    /// Sends the chosen file in the chat and shows it in the system's viewer.
    static void OpenAndroidfile();
    static void Backtxt(const QString &filePath);
    /// Packs one file as "work.zip" in the data folder and gives that path. Blocks; throws what went wrong.
    static QString ZipTest(const QString &path);
};
