#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"
#include "shell/MusicSelect.h"

/// The hub "WorkUI" of the message tab, which leads to the homework and the moments.
class MessData : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    static constexpr const char *PageName = "WorkUI";

    static inline Flag &ReturnFistPage = MusicSelect::ReturnFistPage;

    static inline Flag isStartWork; ///< asks the homework page for the open homework

    /// Shows this one of the hub's pages, and none of the others.
    Q_INVOKABLE static void PageTrue(const QString &names);
    Q_INVOKABLE static void OnWorkClick();
    Q_INVOKABLE static void OnMyClick();
    /// Leaves the hub for the home screen's first page.
    Q_INVOKABLE static void OnReturnsClick();
};
