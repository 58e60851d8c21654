#pragma once
#include "engine/RecordList.h"
#include "library/textbooks/BookDownload.h"
#include "library/textbooks/startpracticing.h"
#include "library/textbooks/teachpergab.h"
#include "shell/Load.h"

/// A textbook with its rows, their load and its download. Each book has its own, so none can show another's songs.
class ShelfBook : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("the shelf owns its books")
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString shortName READ shortName CONSTANT)
    Q_PROPERTY(QString author READ author CONSTANT) // empty when it has none
    Q_PROPERTY(QString cover READ cover CONSTANT)
    Q_PROPERTY(QString authorPicture READ authorPicture CONSTANT)
    Q_PROPERTY(QString preface READ preface CONSTANT)
    Q_PROPERTY(QString failedText MEMBER m_failedText CONSTANT)
    Q_PROPERTY(QString countText READ countText NOTIFY countChanged)
    Q_PROPERTY(QAbstractItemModel *rows READ rows CONSTANT)
    Q_PROPERTY(LoadState *load READ load CONSTANT)
    Q_PROPERTY(BookDownload *download READ download CONSTANT)
public:
    ShelfBook(SceneScript *owner, const Textbook &book);

    /// Loads the rows, from the cache if it can, unless they are there or on their way.
    void open();
    /// Fetches the book anew. Rows that are shown stay when that fails.
    void reload();
    void downloadAll() { m_download.start(m_songCount); }
    Q_INVOKABLE void openRow(int row) const;

    const Textbook &textbook() const { return m_book; }
    QString title() const { return m_book.title; }
    QString shortName() const { return m_book.shortName; }
    QString author() const { return m_book.hasAuthor() ? m_book.author : QString(); }
    QString cover() const { return m_book.cover(); }
    QString authorPicture() const { return m_book.authorPicture(); }
    QString preface() const { return teachpergab::childPage(m_book.isPreface); }
    QString countText() const { return m_songCount ? "曲目数量：" + QString::number(m_songCount) : QString(); }
    QAbstractItemModel *rows() { return &m_rows; }
    LoadState *load() { return &m_load; }
    BookDownload *download() { return &m_download; }

signals:
    void countChanged();

private:
    void show(const TextbookCache::Songs &songs);

    const Textbook &m_book;
    const QString m_failedText = Texts::LoadFailedPrompt;
    RecordList<startpracticing> m_rows{this};
    Load<TextbookCache::Songs> m_load;
    BookDownload m_download;
    /// Shared with the fetch, which runs off the main thread.
    std::shared_ptr<std::atomic<TextbookCache::Wanted>> m_wanted;
    int m_songCount = 0;
};
