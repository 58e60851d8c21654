#pragma once
#include "engine/SceneScript.h"

/// The one place through which every screen of the main scene shows prompts and opens shared pages. May be asked
/// from any thread; what it shows changes on the main one.
class EditorPages : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    static inline EditorPages *instance = nullptr; ///< null outside the main scene

    /// The app-wide prompt; stays until the user closes it. A second call replaces the text.
    Q_INVOKABLE void OnProtmptPageShow(const QString &text);
    /// The same over a landscape page.
    Q_INVOKABLE void OnHorizontalScreenProtmptPage(const QString &text);
    /// The small piano prompt, and its end 1.5 s later.
    Q_INVOKABLE void OnBlePromptBoxPageShow(const QString &text);
    Q_INVOKABLE void OnBlePromptBoxPageHide();
    /// The short-lived notice: shown with this text until IntentHide.
    Q_INVOKABLE void IntentShow(const QString &text);
    Q_INVOKABLE void IntentHide();
    /// Parks the floating piano button out of sight, and brings it back.
    Q_INVOKABLE void OnBluetoothShow();
    Q_INVOKABLE void OnBluetoothHide();
};
