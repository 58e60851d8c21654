#include "teaching/subscriptions/Whereabouts.h"

#include "base/Debugger.h"
#include "webapi/HttpClient.h"

#include <QUrl>

static constexpr int MostLocationWaits = 20, GeocodingTimeoutMs = 10000;

void Whereabouts::configure(const QString &address, const QString &key)
{
    s_address = address.endsWith(u'/') ? address.chopped(1) : address;
    s_key = key;
}

QString Whereabouts::GetLocationByLngLat(const QString &position, int timeoutMs)
{
    if (s_address.isEmpty() || s_key.isEmpty())
        return "";
    return GetLocationByURL(s_address + "/v3/geocode/regeo?key=" + QUrl::toPercentEncoding(s_key)
                                + "&location=" + QUrl::toPercentEncoding(position, ","),
                            timeoutMs);
}

QString Whereabouts::GetLocationByLngLat(double longitude, double latitude, int timeoutMs)
{
    return GetLocationByLngLat(QString::number(longitude, 'f', 6) + u',' + QString::number(latitude, 'f', 6), timeoutMs);
}

QString Whereabouts::GetLocationByURL(const QString &url, int timeoutMs)
{
    QK::WebAPI::Client::HttpRequest request;
    request.url = url.toUtf8();
    request.headers = {"Content-Type: multipart/form-data", "Accept: */*", "User-Agent;", "Connection: keep-alive"}; // ";": empty
    request.limits.connectSeconds = request.limits.stallSeconds = std::max(1, (timeoutMs + 999) / 1000);
    return QString::fromUtf8(QK::WebAPI::Client::exchange(request).body);
}

Routine Whereabouts::StartPostion(LocationService *service)
{
    if (!service->isEnabledByUser()) {
        Debugger::Log("开启定位");
        co_return;
    }
    service->start();
    for (int waits = 0; service->status() == LocationService::Initializing && waits < MostLocationWaits; ++waits)
        co_await seconds(1);

    if (service->status() == LocationService::Initializing) {
        Debugger::Log("超时，");
    } else if (service->status() != LocationService::Running) {
        Debugger::Log("无法确定设备位置");
        co_await nextFrame();
    } else {
        const LocationService::Position at = service->lastPosition();
        runTask(
            "geocoding", GeocodingTimeoutMs / 1000.0,
            [at] { return GetLocationByLngLat(at.longitude, at.latitude, GeocodingTimeoutMs); },
            [](auto answer) { Debugger::Log("定位信息" + answer.value.value_or(QString()).toStdString()); });
    }
    service->stop();
}
