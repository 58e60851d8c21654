#pragma once
#include "engine/Guarded.h"

#include <QGuiApplication>

/// An exception that escapes an event handler or a function connected to a signal is logged and ends that event only.
class Application : public QGuiApplication {
public:
    using QGuiApplication::QGuiApplication;
    bool notify(QObject *receiver, QEvent *event) override
    {
        bool result = false;
        guarded("event", [&] { result = QGuiApplication::notify(receiver, event); });
        return result;
    }
};
