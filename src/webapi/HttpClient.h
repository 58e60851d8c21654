#pragma once
// One HTTP exchange on the calling thread; connections are kept and reused among all threads.
#include <QByteArray>
#include <QIODevice>
#include <QList>
#include <QString>

#include <atomic>
#include <functional>
#include <optional>

namespace QK::WebAPI::Client {

struct HttpLimits {
    int connectSeconds = 10;
    int stallSeconds = 30;       // no byte moves for so long
    int uploadSeconds = 30 * 60; // an upload as a whole
};

struct HttpRequest {
    QByteArray url; // absolute, percent-encoded
    QList<QByteArray> headers;
    std::optional<QByteArray> body;       // makes it a POST
    QString file;                         // makes it a multipart POST with this file as its part "file"
    qint64 maxBytes = 64 << 20;           // a larger answer is refused
    QIODevice *to = nullptr;              // takes the answer's bytes instead of HttpReply::body
    std::function<void(double)> progress; // percent of a length that is known; on the calling thread
    HttpLimits limits;
};

struct HttpReply {
    int status = 0;      // 0: no whole answer came, error says why
    QByteArray body;     // of status 200 only
    QByteArray redirect; // where a 3xx answer points, absolute
    QString error;
};

/// While set, every exchange fails as it does without a network.
inline std::atomic<bool> networkCut{false};

/// Sends once: never repeats a POST, follows no redirect. Gives up soon after CancelToken::current() is raised.
HttpReply exchange(const HttpRequest &request);

}
