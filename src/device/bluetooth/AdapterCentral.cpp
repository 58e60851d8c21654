#include "device/bluetooth/AdapterCentral.h"

#include <QBluetoothDeviceDiscoveryAgent>
#include <QLowEnergyController>

static QString uuidText(const QBluetoothUuid &uuid)
{
    bool isShort = false;
    const quint16 number = uuid.toUInt16(&isShort);
    return (isShort ? QStringLiteral("%1").arg(number, 4, 16, QChar(u'0')) : uuid.toString(QUuid::WithoutBraces)).toUpper();
}

AdapterCentral::~AdapterCentral()
{
    AdapterCentral::stopScan();
    AdapterCentral::drop();
}

void AdapterCentral::scan()
{
    stopScan();
    using Agent = QBluetoothDeviceDiscoveryAgent;
    m_agent = new Agent(this);
    const auto report = [this](const QBluetoothDeviceInfo &device) {
        if (device.coreConfigurations() != QBluetoothDeviceInfo::BaseRateCoreConfiguration)
            emit found(device.name(), device.address().toString());
    };
    connect(m_agent, &Agent::deviceDiscovered, this, report);
    connect(m_agent, &Agent::deviceUpdated, this, report);
    connect(m_agent, &Agent::errorOccurred, this, &BleCentral::scanFailed, Qt::QueuedConnection);
    m_agent->setLowEnergyDiscoveryTimeout(0); // until it is stopped
    m_agent->start(Agent::LowEnergyMethod);
}

void AdapterCentral::stopScan()
{
    if (auto *agent = std::exchange(m_agent, nullptr)) {
        agent->disconnect(this);
        agent->stop();
        agent->deleteLater();
    }
}

void AdapterCentral::open(const QString &address)
{
    using Controller = QLowEnergyController;
    QBluetoothDeviceInfo device(QBluetoothAddress(address), QString(), 0);
    device.setCoreConfigurations(QBluetoothDeviceInfo::LowEnergyCoreConfiguration);
    m_controller = Controller::createCentral(device, this);
    m_context = new QObject(this);
    const auto when = [this](auto signal, auto act) { connect(m_controller, signal, m_context, act, Qt::QueuedConnection); };
    when(&Controller::connected, [this] { m_controller->discoverServices(); });
    when(&Controller::discoveryFinished, [this] { exploreServices(); });
    when(&Controller::disconnected, [this] { ended(); });
    when(&Controller::errorOccurred, [this] { ended(); });
    m_controller->connectToDevice();
}

void AdapterCentral::exploreServices()
{
    using Service = QLowEnergyService;
    for (const QBluetoothUuid &uuid : m_controller->services())
        if (Service *service = m_controller->createServiceObject(uuid, m_controller))
            m_services += service;
    for (Service *service : std::as_const(m_services)) {
        const auto when = [&](auto signal, auto act) { connect(service, signal, m_context, act, Qt::QueuedConnection); };
        when(&Service::stateChanged, [this] { reportWhenExplored(); });
        when(&Service::characteristicChanged,
             [this](const QLowEnergyCharacteristic &, const QByteArray &bytes) { received(bytes); });
        when(&Service::characteristicWritten, [this] { writeEnded(); });
        when(&Service::errorOccurred, [this](Service::ServiceError error) {
            if (error == Service::CharacteristicWriteError)
                writeEnded();
        });
        service->discoverDetails(); // with SkipValueDiscovery, Qt 6.4 never finishes a second service
    }
    reportWhenExplored();
}

void AdapterCentral::reportWhenExplored()
{
    QList<BleCharacteristic> all;
    for (const QLowEnergyService *service : std::as_const(m_services)) {
        if (service->state() != QLowEnergyService::RemoteServiceDiscovered)
            return;
        for (const QLowEnergyCharacteristic &characteristic : service->characteristics())
            all.append({uuidText(service->serviceUuid()), uuidText(characteristic.uuid())});
    }
    opened(all);
}

std::pair<QLowEnergyService *, QLowEnergyCharacteristic> AdapterCentral::find(const BleCharacteristic &wanted) const
{
    for (QLowEnergyService *service : m_services)
        for (const QLowEnergyCharacteristic &characteristic : service->characteristics())
            if (wanted == BleCharacteristic{uuidText(service->serviceUuid()), uuidText(characteristic.uuid())})
                return {service, characteristic};
    return {};
}

void AdapterCentral::listen(const BleCharacteristic &characteristic)
{
    if (const auto [service, own] = find(characteristic); service)
        service->writeDescriptor(own.clientCharacteristicConfiguration(), QLowEnergyCharacteristic::CCCDEnableNotification);
}

void AdapterCentral::send(const BleCharacteristic &characteristic, const QByteArray &bytes)
{
    if (const auto [service, own] = find(characteristic); service) {
        ++m_writesUnderWay;
        service->writeCharacteristic(own, bytes, QLowEnergyService::WriteWithResponse);
    }
}

void AdapterCentral::writeEnded()
{
    if (--m_writesUnderWay == 0 && m_closing)
        m_controller->disconnectFromDevice();
}

void AdapterCentral::close()
{
    m_closing = true;
    if (m_writesUnderWay <= 0)
        m_controller->disconnectFromDevice();
}

void AdapterCentral::drop()
{
    delete std::exchange(m_context, nullptr);
    m_services.clear();
    m_writesUnderWay = 0;
    m_closing = false;
    delete std::exchange(m_controller, nullptr); // which ends its link; none of its signals is being raised here
}
