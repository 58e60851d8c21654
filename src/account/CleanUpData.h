#pragma once
#include "account/DialogScript.h"

/// Empties the user's folders of videos, downloads and pictures.
class CleanUpData : public DialogScript {
    Q_OBJECT
    QML_ELEMENT
public:
    using DialogScript::DialogScript;
    Q_INVOKABLE void OnSureClick();
    Q_INVOKABLE void OnRefuseClick() { close(); }

signals:
    void cleared();
};
