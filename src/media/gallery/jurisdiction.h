#pragma once
#include "media/PermissionsState.h"

#include <QtQml/qqmlregistration.h>

/// What the permission box (PermissionBox.qml) can do.
class jurisdiction : public QObject {
    Q_OBJECT
    QML_NAMED_ELEMENT(Jurisdiction)
    QML_SINGLETON
public:
    Q_INVOKABLE static void OpenAppSettings() { PermissionsState::OpenAppSettings(); }
};
