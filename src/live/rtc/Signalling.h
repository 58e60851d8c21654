#pragma once
#include "webapi/VideoDoor.h"

#include <QJsonObject>
#include <QTimer>
#include <QWebSocket>

#include <functional>

namespace rtc {

using QK::WebAPI::Client::VideoTicket;

/// The WebSocket to Janus, on the session of a ticket. Its end is the end of the visit.
class Signalling : public QObject {
    Q_OBJECT
public:
    using Handler = std::function<void(const QJsonObject &)>;

    explicit Signalling(const VideoTicket &ticket);
    ~Signalling() override;
    const VideoTicket &ticket() const { return m_ticket; }
    bool isOnLoopback() const;

    /// A request to the session (handle 0) or to one of its handles. `answered` gets Janus's direct answer.
    void request(qint64 handle, QJsonObject request, Handler answered = {});
    /// A request to the VideoRoom; most are answered by an event.
    void message(qint64 handle, const QJsonObject &body, const QJsonObject &jsep = {}, Handler answered = {});
    /// What the VideoRoom says in an answer or an event.
    static QJsonObject roomData(const QJsonObject &message) { return message["plugindata"]["data"].toObject(); }

signals:
    void claimed();
    /// Closed, refused, or silent for 12 s.
    void lost();
    void eventCame(qint64 handle, const QJsonObject &event);

private:
    void take(const QString &text);
    void keepAlive();

    const VideoTicket m_ticket;
    QWebSocket m_socket;
    QTimer m_keepAlive;
    int m_unanswered = 0;
    qint64 m_transactions = 0;
    QHash<QString, Handler> m_waiting;
};

}
