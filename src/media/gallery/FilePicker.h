#pragma once
#include "engine/RecordList.h"
#include "engine/Statics.h"
#include "media/gallery/FolderListing.h"

#include <QPointer>

/// The page "FilePicker": the gallery and every file dialog of a desktop, over the folders of the machine. It opens in the
/// topmost scene. Screens that want a picture or a video call NativeCall.
class FilePicker : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title READ title NOTIFY requestChanged)
    Q_PROPERTY(QString emptyText READ emptyText NOTIFY requestChanged)
    Q_PROPERTY(Choice choice READ choice NOTIFY requestChanged)
    Q_PROPERTY(QStringList places READ places NOTIFY requestChanged)
    Q_PROPERTY(int place READ place NOTIFY folderChanged)
    Q_PROPERTY(QString folder READ folder NOTIFY folderChanged)
    Q_PROPERTY(bool canGoUp READ canGoUp NOTIFY folderChanged)
    Q_PROPERTY(QStringList chosen READ chosen NOTIFY chosenChanged)
    Q_PROPERTY(QAbstractItemModel *entries READ entries CONSTANT)
    Q_PROPERTY(LoadState *load READ load CONSTANT)
public:
    enum Choice { OneFile, SeveralFiles, OneFolder };
    Q_ENUM(Choice)

    struct Request {
        QString title, emptyText;
        QStringList patterns; ///< of the files that are shown
        Choice choice = OneFile;
        bool wantsPicture = false; ///< a file that is no picture is refused with a message
        QString folder = {};       ///< where it starts; by default where the last file was picked
    };
    static Request pictures(Choice choice = OneFile);
    static Request videos(Choice choice = OneFile);

    /// `answer` comes once, after the page has closed: with the full paths in the order of the taps, or with none when
    /// the user has backed out. It doesn't come when `owner` is gone by then.
    using Answer = std::function<void(const QStringList &paths)>;
    static void open(Request request, QObject *owner, Answer answer);

    /// Stands in for the user's pictures folder when it isn't empty: tests point it at theirs.
    static inline QString picturesFolder;
    static QString galleryFolder();

    void Awake() override;
    void onDestroy() override;

    Q_INVOKABLE void enter(const QString &folder);
    Q_INVOKABLE void goUp();
    Q_INVOKABLE void goToPlace(int index) { enter(m_places.value(index).path); }
    /// Picks the file, or with SeveralFiles ticks or unticks it.
    Q_INVOKABLE void tapFile(const QString &path);
    /// Answers with the ticked files, or with the folder that is shown.
    Q_INVOKABLE void confirm();

    QString title() const { return m_call.request.title; }
    QString emptyText() const { return m_call.request.emptyText; }
    Choice choice() const { return m_call.request.choice; }
    QStringList places() const;
    /// The nearest place in which the shown folder lies, or -1.
    int place() const;
    QString folder() const { return m_folder; }
    bool canGoUp() const;
    QStringList chosen() const { return m_chosen; }
    QAbstractItemModel *entries() { return &m_entries; }
    LoadState *load() { return &m_load; }

signals:
    void requestChanged();
    void folderChanged();
    void chosenChanged();

private:
    struct Call {
        Request request;
        QPointer<QObject> owner;
        Answer answer;
    };
    struct Place {
        QString name, path;
    };
    static QList<Place> existingPlaces();
    void take(const QString &path);
    void finish(const QStringList &paths);

    static inline std::optional<Call> s_nextCall;
    static inline UserStatic<QString> s_lastFolder;

    Call m_call;
    QList<Place> m_places;
    QString m_folder;
    QStringList m_chosen, m_answer;
    RecordList<FolderEntry> m_entries;
    Load<QList<FolderEntry>> m_load{this};
};
