#pragma once
#include "base/Debugger.h"

#include <QObject>

#include <exception>
#include <string>

/// Makes a call. An exception in it is logged and goes no further. Says whether the call ended well.
template <class Call> bool guarded(const char *what, Call &&call)
{
    try {
        call();
        return true;
    } catch (const std::exception &e) {
        Debugger::LogError(std::string(what) + ": " + e.what());
    } catch (...) {
        Debugger::LogError(std::string(what) + ": unknown exception");
    }
    return false;
}

/// An object whose invokables and slots may throw when QML calls them: the exception ends that call only. (Qt
/// itself can't be unwound safely.) A function connected by its C++ address is not covered.
class GuardedObject : public QObject {
public:
    using QObject::QObject;
    int qt_metacall(QMetaObject::Call call, int id, void **args) override;
};
