#pragma once
#include "media/PermissionsState.h"

#include <QtQml/qqmlregistration.h>

/// The buttons of the permission box, PermissionBox.qml.
class jurisdiction : public QObject {
    Q_OBJECT
    QML_NAMED_ELEMENT(Jurisdiction)
public:
    static void OpenAppSettings() { PermissionsState::OpenAppSettings(); }

    Q_INVOKABLE void OnSure()
    {
        OpenAppSettings();
        OnCloes();
    }
    Q_INVOKABLE void OnCloes() { emit closed(); }

signals:
    void closed();
};
