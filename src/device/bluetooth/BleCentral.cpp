#include "device/bluetooth/BleCentral.h"

#include "device/bluetooth/AdapterCentral.h"
#include "device/bluetooth/StandInCentral.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QThread>

#include <optional>

static constexpr int OpeningPatienceMs = 20000, ClosingPatienceMs = 1500, ShutDownPatienceMs = 2000;

static BleCentral *theCentral = nullptr;
static std::optional<quint16> standInPort;

bool BleCharacteristic::IsEqual(const QString &uuid1, const QString &uuid2)
{
    const auto wide = [](const QString &uuid) { return (uuid.size() == 4 ? FullUUID(uuid) : uuid).toUpper(); };
    return wide(uuid1) == wide(uuid2);
}

void BleCentral::configure(const base::Settings &settings, bool standInByDefault)
{
    const std::string radio = settings.text("bluetooth/radio", standInByDefault ? "stand-in" : "adapter");
    if (radio != "stand-in" && radio != "adapter")
        throw std::runtime_error("setting bluetooth/radio is neither adapter nor stand-in: " + radio);
    shutDown();
    standInPort.reset();
    if (radio == "stand-in")
        standInPort = quint16(settings.number("bluetooth/port", 5079));
}

BleCentral &BleCentral::get()
{
    if (!theCentral)
        theCentral = standInPort ? static_cast<BleCentral *>(new StandInCentral(*standInPort)) : new AdapterCentral;
    return *theCentral;
}

void BleCentral::shutDown()
{
    if (!theCentral)
        return;
    theCentral->disconnectFrom();
    QElapsedTimer waited;
    for (waited.start(); theCentral->isHeld() && waited.elapsed() < ShutDownPatienceMs; QThread::msleep(2))
        QCoreApplication::processEvents();
    delete std::exchange(theCentral, nullptr);
}

BleCentral::BleCentral()
{
    m_pause.setSingleShot(true);
    m_pause.setTimerType(Qt::PreciseTimer);
    m_patience.setSingleShot(true);
    connect(&m_pause, &QTimer::timeout, this, &BleCentral::proceed);
    connect(&m_patience, &QTimer::timeout, this, &BleCentral::ended);
}

void BleCentral::connectTo(const QString &address)
{
    if (!address.isEmpty() && m_attempt == address)
        return;
    disconnectFrom();
    m_attempt = address;
    enqueue([this, address] {
        m_link = Link::Opening;
        m_address = address;
        m_patience.start(OpeningPatienceMs);
        open(address);
    });
}

void BleCentral::subscribe(const BleCharacteristic &characteristic)
{
    enqueue([=, this] {
        if (m_link == Link::Open)
            listen(characteristic);
    });
}

void BleCentral::write(const BleCharacteristic &characteristic, const QByteArray &bytes)
{
    enqueue([=, this] {
        if (m_link == Link::Open)
            send(characteristic, bytes);
    });
}

void BleCentral::pause(int durationMs)
{
    enqueue([=, this] { m_pause.start(durationMs); });
}

void BleCentral::disconnectFrom(std::function<void()> done)
{
    m_attempt.clear();
    enqueue([this] {
        if (m_link == Link::Open) {
            m_link = Link::Closing;
            m_patience.start(ClosingPatienceMs);
            close();
        } else {
            m_link = Link::None;
            m_patience.stop();
            drop();
        }
    });
    if (done)
        enqueue(std::move(done));
}

void BleCentral::opened(const QList<BleCharacteristic> &characteristics)
{
    if (m_link != Link::Opening)
        return;
    m_link = Link::Open;
    m_attempt.clear();
    m_patience.stop();
    emit connected(m_address, characteristics);
}

void BleCentral::received(const QByteArray &bytes)
{
    if (m_link == Link::Open)
        emit notified(m_address, bytes);
}

void BleCentral::ended()
{
    m_patience.stop();
    drop();
    const Link was = std::exchange(m_link, Link::None);
    if (was == Link::Closing) {
        proceed();
    } else if (was != Link::None) {
        m_attempt.clear();
        emit disconnected(QString(m_address)); // a receiver may connect anew
    }
}

void BleCentral::enqueue(std::function<void()> step)
{
    m_steps.push_back(std::move(step));
    proceed();
}

void BleCentral::proceed()
{
    while (!m_steps.empty() && !isHeld()) {
        const auto step = std::move(m_steps.front());
        m_steps.pop_front();
        step();
    }
}
