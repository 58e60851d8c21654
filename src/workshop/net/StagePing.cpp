#include "workshop/net/StagePing.h"

#include "engine/Device.h"

#include <QCoreApplication>
#include <QHostAddress>
#include <QRegularExpression>

void StagePing::Timeout(int seconds)
{
    if (seconds > 0)
        s_timeout = seconds;
}

bool StagePing::CreatePing(const QString &ip, std::function<void(int)> callback)
{
    if (!callback || ip.isEmpty() || s_stagePing)
        return false;
    const int timeout = std::exchange(s_timeout, 20);
    const QHostAddress address(ip); // only an address reaches the program
    if (Device::get().reach() == Device::None || address.isNull()) {
        callback(-1);
        return true;
    }

    auto *ping = new QProcess(qApp); // it goes on when the page is closed
    s_stagePing = ping;
    const auto end = [ping, callback] {
        static const QRegularExpression time("time[=<]([0-9.]+) ms");
        const auto answer = time.match(QString::fromUtf8(ping->readAllStandardOutput()));
        s_stagePing = nullptr;
        ping->deleteLater();
        callback(answer.hasMatch() ? int(answer.captured(1).toDouble()) : -1);
    };
    QObject::connect(ping, &QProcess::finished, ping, end);
    QObject::connect(ping, &QProcess::errorOccurred, ping, [end](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart)
            end();
    });
    auto environment = QProcessEnvironment::systemEnvironment();
    environment.insert("LC_ALL", "C"); // its words are read
    ping->setProcessEnvironment(environment);
    ping->start("ping", {"-n", "-c1", "-W", QString::number(timeout), address.toString()});
    return true;
}
