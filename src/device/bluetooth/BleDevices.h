#pragma once
#include "engine/RecordList.h"
#include "engine/SceneScript.h"
#include "webapi/Json.h"

/// The scene "ble": scans for Bluetooth LE devices, lists them, and leads to the three sensor tools.
class BleDevices : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *devices READ devices CONSTANT)
    Q_PROPERTY(bool scanning MEMBER m_scanning NOTIFY scanChanged)
    Q_PROPERTY(QString listState READ listState NOTIFY scanChanged) // as StateView has them
public:
    static constexpr const char *SceneName = "ble";
    static inline BleDevices *instance = nullptr;
    enum Tool { Calibration, Console, Debug };
    Q_ENUM(Tool)

    /// Over the main scene. Inside a sub-scene it only says why not: the tools return to the main scene.
    static void open();
    Q_INVOKABLE void close();

    Q_INVOKABLE void OnScan();
    void ScanOver();
    /// Adds a row, or renames the one of that address.
    void AddPeripheral(const QString &name, const QString &address);
    /// For the device in ble_Manger::TextAddress.
    Q_INVOKABLE void openTool(int tool);

    QAbstractItemModel *devices() { return &m_peripheralList; }
    QString listState() const;

    void Awake() override;
    void Update(double dt) override;
    void onDestroy() override;

signals:
    void scanChanged();

private:
    struct Peripheral {
        QString name, address;
        QK_FIELDS(name, address)
    };
    RecordList<Peripheral> m_peripheralList;
    double onScanTime = 0; // seconds that the scan has run
    bool m_scanning = false, m_radioFailed = false;
};

/// A row of the device list.
class CentralPeripheralButtonScript : public GuardedObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString name MEMBER TextName)
    Q_PROPERTY(QString address MEMBER TextAddress)
public:
    using GuardedObject::GuardedObject;
    /// Ends the scan and makes this the device of the tools.
    Q_INVOKABLE void OnPeripheralSelected();

private:
    QString TextName, TextAddress;
};
