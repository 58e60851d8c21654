#include "device/bluetooth/BleLink.h"

#include "base/Debugger.h"

static const BleCharacteristic BoardRead{"FF00", "FF03"}, BoardWrite{"FF00", "FF01"}, BoardSerial{"FFE0", "FFE1"};
static constexpr double SubscribeAfterSeconds = 1, ReconnectSeconds = 5;

void BleLink::Initialize(const QString &TextName, const QString &TextAddress)
{
    Name = TextName;
    Address = TextAddress;
    setState(Idle);
    OnConnect();
}

void BleLink::OnConnect()
{
    if (Connected())
        return OnBack();
    if (m_state == Connecting || Address.isEmpty())
        return;
    auto *radio = &BleCentral::get();
    m_listening = std::make_unique<QObject>();
    connect(radio, &BleCentral::connected, m_listening.get(),
            [this](const QString &address, const auto &characteristics) { deviceConnected(address, characteristics); });
    connect(radio, &BleCentral::notified, m_listening.get(), [this](const QString &address, const QByteArray &bytes) {
        if (Connected() && address == Address && !bytes.isEmpty())
            emit received(bytes);
    });
    connect(radio, &BleCentral::disconnected, m_listening.get(), [this](const QString &address) {
        if (address == Address)
            setState(Idle);
    });
    setState(Connecting);
    radio->connectTo(Address);
}

void BleLink::disconnect(std::function<void(const QString &)> action)
{
    const auto done = [action, address = Address] {
        if (action)
            action(address);
    };
    if (m_state == Idle)
        return done();
    setState(Idle);
    BleCentral::get().disconnectFrom(done);
}

void BleLink::deviceConnected(const QString &address, const QList<BleCharacteristic> &characteristics)
{
    if (m_state != Connecting || address != Address)
        return;
    if (!characteristics.contains(BoardRead) || !characteristics.contains(BoardWrite)) {
        Debugger::Log(QString("no sensor board: %1 %2").arg(Name, Address).toStdString());
        return OnBack();
    }
    m_subscribingTimeout = SubscribeAfterSeconds;
    setState(Subscribing);
}

void BleLink::SendBytes(const QByteArray &data)
{
    if (Connected())
        BleCentral::get().write(BoardSerial, data);
}

void BleLink::sendData(const QByteArray &text)
{
    if (Connected())
        BleCentral::get().write({BleCharacteristic::FullUUID(BoardWrite.service), BleCharacteristic::FullUUID(BoardWrite.uuid)},
                                text);
}

void BleLink::Update(double dt)
{
    if (m_state == Subscribing && (m_subscribingTimeout -= dt) <= 0) {
        BleCentral::get().subscribe(BoardSerial);
        setState(Receiving);
    }
}

void BleLink::setState(State state)
{
    if (state == m_state)
        return;
    const bool stood = Connected();
    m_state = state;
    emit stateChanged();
    if (stood && !Connected())
        emit lost();
}

void YJ_ble::Update(double dt)
{
    if (!Connected() && (Ble_Timeout -= dt) <= 0) {
        Ble_Timeout = ReconnectSeconds;
        OnConnect();
    }
    BleLink::Update(dt);
}
