#pragma once
#include "social/ChatEntry.h"

#include <QObject>
#include <QSet>

/// The user's chat messages that the service hasn't confirmed: those on their way and those that failed. They stay
/// when their chat is closed. What is sent while the line is down goes when it is back.
class Outbox : public QObject {
    Q_OBJECT
public:
    static Outbox &get();

    /// Files of one kind (voices, pictures …) reach their chat in the order of the calls.
    void send(const im::Message &message);
    void resend(const QString &key);
    /// The service has this message; nothing happens for one that isn't here.
    void confirm(const im::Message &sent);
    /// Gives up the messages of a conversation that is deleted, but for those that the service has been given.
    void discard(const im::Conv &conv);

    /// In the order of their sending.
    const QList<ChatEntry> &entries() const { return m_entries; }
    bool hasFailed(const im::Conv &conv) const;
    /// The local files that the entries name: sending them needs these.
    QSet<QString> files() const;
    /// Null when this conversation has none.
    const im::Message *newestOf(const im::Conv &conv) const;

    /// What must outlast the app's end.
    QByteArray saved() const;
    /// Starts anew with what was saved; all of that counts as failed. False for bytes of another kind.
    bool restore(const QByteArray &saved);

signals:
    /// Its state or progress. Sent comes last.
    void entryChanged(const ChatEntry &entry);
    /// saved() would give something else now.
    void needsSaving();

private:
    Outbox();
    qsizetype indexOf(const QString &key) const;
    void sendLast();
    /// It waits, and nothing stands in its way: for a file a line that is down, or one of its kind that goes first.
    bool isDue(qsizetype index) const;
    void sendDue();
    void transmit(const ChatEntry &entry);
    bool isWorthAnotherUpload(const QString &key, bool afterSilence) const;
    void fail(const QString &key, int code, const QString &desc);

    QList<ChatEntry> m_entries;
    QSet<QString> m_underWay; // keys of those that the service has been given
};
