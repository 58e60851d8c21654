#include "webapi/SnowFlake53.h"

#include <QDateTime>

#include <chrono>
#include <stdexcept>
#include <thread>

namespace QK::Helper {

static constexpr qint64 twepoch = 91705219;
static constexpr qint64 maxWorkerId = 31;
static constexpr int workerIdShift = 16, timestampLeftShift = 21;
static constexpr qint64 sequenceMask = 65535;
static constexpr qint64 Jan1st2019 = 1546300800; // Unix time

qint64 SnowFlake53::secondsNow() { return QDateTime::currentSecsSinceEpoch() - Jan1st2019; }

SnowFlake53 &SnowFlake53::GetSnowInstance(int workerId)
{
    static SnowFlake53 Instance(workerId);
    return Instance;
}

SnowFlake53::SnowFlake53(int worker, std::function<qint64()> clock) : workerId(worker), clock(std::move(clock))
{
    if (worker < 0 || worker > maxWorkerId)
        throw std::invalid_argument("worker Id can't be greater than 31 or less than 0");
}

qint64 SnowFlake53::NextId()
{
    std::lock_guard guard(lock);
    qint64 now = clock();
    if (lastTimestamp < now) {
        sequence = 0;
    } else {
        sequence = (sequence + 1) & sequenceMask;
        if (sequence == 0 && now == lastTimestamp) { // the second is used up
            while (now <= lastTimestamp) {
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
                now = clock();
            }
        } else if (now < lastTimestamp) {
            now = lastTimestamp + (sequence == 0 ? 1 : 0);
        }
    }
    lastTimestamp = now;
    return ((now - twepoch) << timestampLeftShift) | (workerId << workerIdShift) | sequence;
}

QString SnowFlake53::AnalyzeId(qint64 Id)
{
    auto time = QDateTime::fromSecsSinceEpoch(Jan1st2019 + (Id >> timestampLeftShift) + twepoch);
    return time.toString(QStringLiteral("yyyy-MM-dd HH:mm:ss"))
           + QStringLiteral("_%1_%2").arg((Id >> workerIdShift) & maxWorkerId).arg(Id & sequenceMask);
}

}
