#pragma once
#include "device/bluetooth/BleCentral.h"

class QBluetoothDeviceDiscoveryAgent;
class QLowEnergyCharacteristic;
class QLowEnergyController;
class QLowEnergyService;

/// The device's own adapter, through Qt Bluetooth.
class AdapterCentral : public BleCentral {
public:
    ~AdapterCentral() override;

    void scan() override;
    void stopScan() override;

private:
    void open(const QString &address) override;
    void listen(const BleCharacteristic &characteristic) override;
    void send(const BleCharacteristic &characteristic, const QByteArray &bytes) override;
    void close() override;
    void drop() override;

    void exploreServices();
    void reportWhenExplored();
    void writeEnded();
    /// The service is null when the peripheral has no such characteristic.
    std::pair<QLowEnergyService *, QLowEnergyCharacteristic> find(const BleCharacteristic &wanted) const;

    QBluetoothDeviceDiscoveryAgent *m_agent = nullptr;
    QLowEnergyController *m_controller = nullptr;
    QObject *m_context = nullptr; // of the present link's connections: deleting it also drops calls that are queued
    QList<QLowEnergyService *> m_services;
    int m_writesUnderWay = 0;
    bool m_closing = false;
};
