#pragma once
#include "base/Debugger.h"
#include "engine/SceneScript.h"

/// The test page "NewBehaviourScript": either of its buttons writes the slider's value to the log.
class NewBehaviourScript : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    /// From 0 to 1; logged as a colour's channel.
    Q_INVOKABLE static void log(double value) { Debugger::Log(QString::number(value * 255).toStdString()); }
};
