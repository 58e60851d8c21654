#pragma once
#include "engine/SceneScript.h"

/// An early box for writing a review. Criticism has taken its place: this one publishes nothing.
class PinJia : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void OnFabuClick() {}
    Q_INVOKABLE void OnRefuseClick();
};
