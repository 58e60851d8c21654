#pragma once
#include <QByteArray>
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The sender of the light settings' text commands. The piano link has no frame for them, so none reaches a piano.
class BLE_messge_Manger_LED : public QObject {
    Q_OBJECT
    QML_ELEMENT
public:
    static constexpr const char *LightsOn = "LD+B+ON", *LightsOff = "LD+B+OF";

    virtual void SendBytes(const QByteArray &) {}
};
