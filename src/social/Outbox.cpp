#include "social/Outbox.h"

#include "base/Debugger.h"
#include "messaging/IMSDK.h"
#include "shell/EditorPages.h"

#include <QJsonDocument>

namespace {
// A message's own record leaves the local files out, since they must not travel.
struct UnsentMessage {
    im::Message message;
    QString localPath, localThumbPath;
    QK_FIELDS(message, localPath, localThumbPath)
};

constexpr qint64 SilenceMs = 5000, PatienceMs = 120'000;
}

Outbox &Outbox::get()
{
    static auto *outbox = new Outbox;
    return *outbox;
}

Outbox::Outbox()
{
    connect(&IMSDK::get(), &IMSDK::MsgElemUploadProgress, this, [this](const QString &clientId, double fraction) {
        constexpr double LeastSeen = 0.01; // a large video tells ten thousand steps
        const auto entry = std::ranges::find(m_entries, clientId, [](const ChatEntry &one) { return one.message.clientId; });
        if (entry == m_entries.end() || entry->state != ChatEntry::Sending || fraction - entry->progress < LeastSeen)
            return;
        entry->progress = fraction;
        emit entryChanged(ChatEntry(*entry));
    });
    connect(&IMSDK::get(), &IMSDK::statusChanged, this, [this] {
        if (IMSDK::get().GetLoginStatus() != IMSDK::Status::Online)
            return;
        for (const QString &key : std::exchange(m_unloaded, {}))
            if (const qsizetype index = indexOf(key); index >= 0)
                transmit(index);
    });
}

qsizetype Outbox::indexOf(const QString &key) const
{
    const auto entry = std::ranges::find(m_entries, key, &ChatEntry::key);
    return entry == m_entries.end() ? -1 : entry - m_entries.begin();
}

void Outbox::send(const im::Message &message)
{
    m_entries += ChatEntry{message};
    transmit(m_entries.size() - 1);
    emit needsSaving();
}

void Outbox::resend(const QString &key)
{
    const qsizetype index = indexOf(key);
    if (index < 0 || m_entries[index].state != ChatEntry::Failed)
        return;
    m_entries.move(index, m_entries.size() - 1);
    m_entries.last().message.timeMs = IMSDK::get().serverTimeMs();
    IMSDK::get().reconnect();
    transmit(m_entries.size() - 1);
}

qsizetype Outbox::firstLike(const im::Message &message) const
{
    const auto entry = std::ranges::find_if(m_entries, [&](const ChatEntry &one) {
        return one.state == ChatEntry::Sending && one.message.conv == message.conv
               && one.message.element.type == message.element.type;
    });
    return message.element.localPath.isEmpty() || entry == m_entries.end() ? -1 : entry - m_entries.begin();
}

void Outbox::sendNextLike(const ChatEntry &ended)
{
    if (const qsizetype next = firstLike(ended.message); next >= 0 && ended.state == ChatEntry::Sending)
        transmit(next);
}

void Outbox::transmit(qsizetype index)
{
    if (const qsizetype first = firstLike(m_entries[index].message); first >= 0 && first < index) {
        m_entries[index] = {m_entries[index].message, ChatEntry::Sending};
        return emit entryChanged(ChatEntry(m_entries[index]));
    }
    m_entries[index].state = ChatEntry::Sending;
    m_entries[index].progress = 0;
    const ChatEntry entry = m_entries[index];
    const auto answered = [this, key = entry.key(), timer = QDeadlineTimer(SilenceMs)](const im::Answer<im::Message> &answer) {
        if (answer)
            confirm(answer.data);
        else if (answer.code != im::UploadFailed || !uploadAgain(key, timer.hasExpired()))
            fail(key, answer.code, answer.desc);
    };
    IMSDK::get().MsgSendPatiently(entry.message, {this, answered});
    emit entryChanged(entry);
}

void Outbox::confirm(const im::Message &sent)
{
    const qsizetype index = indexOf(ChatEntry::keyOf(sent));
    if (index < 0)
        return;
    const ChatEntry ended = m_entries.takeAt(index);
    const im::Element &local = ended.message.element;
    ChatEntry entry{sent};
    entry.message.element.localPath = local.localPath;
    entry.message.element.localThumbPath = local.localThumbPath;
    emit entryChanged(entry);
    emit needsSaving();
    sendNextLike(ended);
}

// A failure after a long silence is the line's, also while that is not yet known to be down.
bool Outbox::uploadAgain(const QString &key, bool afterSilence)
{
    const qsizetype index = indexOf(key);
    if (index < 0)
        return true;
    if (IMSDK::get().GetLoginStatus() == IMSDK::Status::Offline)
        m_unloaded += key;
    else if (afterSilence && IMSDK::get().serverTimeMs() - m_entries[index].message.timeMs < PatienceMs)
        transmit(index);
    else
        return false;
    return true;
}

void Outbox::fail(const QString &key, int code, const QString &desc)
{
    const qsizetype index = indexOf(key);
    if (index < 0) // only its answer was lost
        return;
    Debugger::Log(QString("发送消息失败%1 %2").arg(code).arg(desc).toStdString());
    const ChatEntry ended = m_entries[index];
    m_entries[index].state = ChatEntry::Failed;
    emit entryChanged(ChatEntry(m_entries[index]));
    sendNextLike(ended);
    // For the others the mark on the bubble says enough: another try may help.
    if (code == im::NoSuchGroup || code == im::NotAllowed || code == im::TooLong || code == im::SignedInElsewhere)
        EditorPages::OnProtmptPageShow(IMSDK::explain(code, desc));
}

void Outbox::discard(const im::Conv &conv)
{
    if (m_entries.removeIf([&](const ChatEntry &one) { return one.message.conv == conv && one.state == ChatEntry::Failed; }))
        emit needsSaving();
}

bool Outbox::hasFailed(const im::Conv &conv) const
{
    return std::ranges::any_of(m_entries,
                               [&](const ChatEntry &one) { return one.message.conv == conv && one.state == ChatEntry::Failed; });
}

const im::Message *Outbox::newestOf(const im::Conv &conv) const
{
    const auto entry =
        std::find_if(m_entries.rbegin(), m_entries.rend(), [&](const ChatEntry &one) { return one.message.conv == conv; });
    return entry == m_entries.rend() ? nullptr : &entry->message;
}

QByteArray Outbox::saved() const
{
    QList<UnsentMessage> unsent;
    for (const ChatEntry &entry : m_entries)
        unsent += {entry.message, entry.message.element.localPath, entry.message.element.localThumbPath};
    return QJsonDocument(QK::WebAPI::Client::toJson(unsent).toArray()).toJson(QJsonDocument::Compact);
}

bool Outbox::restore(const QByteArray &saved)
{
    m_entries.clear();
    m_unloaded.clear();
    const QJsonDocument document = QJsonDocument::fromJson(saved);
    QList<UnsentMessage> unsent;
    if (!document.isArray() || !QK::WebAPI::Client::fromJson(document.array(), unsent))
        return saved.isEmpty();
    for (UnsentMessage &one : unsent) {
        one.message.element.localPath = one.localPath;
        one.message.element.localThumbPath = one.localThumbPath;
        m_entries += ChatEntry{one.message, ChatEntry::Failed};
    }
    return true;
}
