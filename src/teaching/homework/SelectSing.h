#pragma once
#include "engine/Statics.h"
#include "library/textbooks/TextbookCache.h"
#include "lists/PagedList.h"

/// The song picker of the homework form: five categories of the catalogue, seven textbooks and a search by title.
class SelectSing : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(View view MEMBER m_view NOTIFY viewChanged)
    Q_PROPERTY(QString title MEMBER m_title NOTIFY viewChanged)
    Q_PROPERTY(QStringList popularNames READ popularNames CONSTANT)
    Q_PROPERTY(QStringList bookNames READ bookNames CONSTANT)
    Q_PROPERTY(ListSource *songs READ songs CONSTANT)
    Q_PROPERTY(ListSource *book READ book CONSTANT)
    Q_PROPERTY(bool hasMark READ hasMark NOTIFY markChanged)
    Q_PROPERTY(QVariant markedId READ markedId NOTIFY markChanged)
    Q_PROPERTY(QString markedName MEMBER m_markedName NOTIFY markChanged)
public:
    static constexpr const char *PageName = "SelectSing";
    enum View { Chooser, Popular, Book, Search };
    Q_ENUM(View)

    // The confirmed choice
    static inline UserStatic<QString> SingNames;
    static inline UserStatic<qint64> SingID;
    static inline UserStatic<bool> isStart; ///< raised with it; the form takes it

    /// A song, or with `ID` 0 the heading of a chapter.
    struct SingData {
        QString sing_Title, sing_Composer;
        QString sing_Poster; ///< an address for Picture
        qint64 ID = 0;
        QK_FIELDS(sing_Title, sing_Composer, sing_Poster, ID)
    };
    /// Every chapter of the book as a heading with its songs; just the songs for a book without chapters.
    static QList<SingData> rowsOf(const Textbook &book, const TextbookCache::Songs &songs);

    /// `index` counts through popularNames() and then bookNames().
    Q_INVOKABLE void OnBasicSingAllClick(int index);
    Q_INVOKABLE void OnSearchClick(const QString &text);
    /// Marks the song of a row. A heading is no choice.
    Q_INVOKABLE void OnMusicClick(qint64 id, const QString &title);
    /// From a listing back to the chooser, and from there out.
    Q_INVOKABLE void OnReturnClick();
    Q_INVOKABLE void OnSureClick();
    Q_INVOKABLE static void OnAduseClick();

    bool hasMark() const { return m_markedId != 0; }
    QVariant markedId() const { return m_markedId; }
    static QStringList popularNames();
    static QStringList bookNames();
    ListSource *songs() { return &m_songs; }
    ListSource *book() { return &m_book; }

    void Awake() override;

signals:
    void viewChanged();
    void markChanged();

private:
    using Music = QK::WebAPI::Client::Music;
    void listCatalogue(std::function<bool(const Music &)> takes);
    QList<SingData> GetSing() const;
    void listBook(const QString &key);
    void prefetchBooks();
    void show(View view, const QString &title);

    View m_view = Chooser;
    QString m_title;
    qint64 m_markedId = 0;
    QString m_markedName;
    std::function<bool(const Music &)> m_takes;
    PagedList<SingData> m_songs{this, {.firstWindow = ListSource::All}};
    PagedList<SingData> m_book{this, {.firstWindow = ListSource::All}};
};
