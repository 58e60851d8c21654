#pragma once
#include "base/Guarded.h"

#include <QObject>

/// An object whose invokables and slots may throw when QML calls them: the exception ends that call only. (Qt
/// itself can't be unwound safely.) A function connected by its C++ address is not covered.
class GuardedObject : public QObject {
public:
    using QObject::QObject;
    int qt_metacall(QMetaObject::Call call, int id, void **args) override;
};
