#pragma once
#include "engine/SceneScript.h"
#include "library/textbooks/TextbookCache.h"

/// Brings all scores of one book into the download cache: lists one chapter after the other, then fetches one score after
/// the other. What can't be had is skipped.
class BookDownload : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("a book owns its download")
    Q_PROPERTY(bool running MEMBER m_running NOTIFY changed)
    Q_PROPERTY(bool complete READ isComplete NOTIFY changed)
    Q_PROPERTY(double progress READ progress NOTIFY changed) // 0 to 1
    Q_PROPERTY(QString status READ status NOTIFY changed)    // empty before the first run
public:
    BookDownload(SceneScript *owner, const Textbook &book) : QObject(owner), m_owner(owner), m_book(book) {}

    /// `listedCount` is the number of scores that the book's page shows. Does nothing while it runs.
    void start(int listedCount);
    /// As before the first run: the scores are no longer there, or another user's.
    void forget();

    bool isComplete() const { return !m_running && m_total > 0 && m_fetched == m_total; }
    double progress() const { return m_total > 0 ? double(m_fetched) / m_total : 0; }
    QString status() const;

signals:
    void changed();

private:
    void goOn();
    void listNextPart();
    void fetchNextScore();
    QString taskName() const { return "download " + m_book.key; }

    SceneScript *m_owner;
    const Textbook &m_book;
    QStringList m_unlisted; // parts of the book
    TextbookCache::Songs m_waiting;
    int m_fetched = 0, m_total = 0;
    bool m_running = false;
};
