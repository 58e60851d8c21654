#pragma once
#include "engine/SceneScript.h"

/// The drawer of the Me page. Each entry checks what it needs, and tells the user what is missing.
class SettingsDrawer : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY isOpenChanged)
public:
    bool isOpen() const { return m_isOpen; }
    Q_INVOKABLE void OnSetOpen() { setOpen(true); }
    Q_INVOKABLE void OnSetClose() { setOpen(false); }

    // The piano
    Q_INVOKABLE void OnPiaoCalibrationClick();
    Q_INVOKABLE void OnLightSetClick();
    Q_INVOKABLE static void OnPianoNetzwerkeinstellungen();
    Q_INVOKABLE static void OnOpenPianoUpgrade();
    Q_INVOKABLE void OnOpenForce() { emit forceWanted(); }
    // Teaching and recording
    Q_INVOKABLE void OnOpenPracticeRoom();
    Q_INVOKABLE static void OnLiveBroadcast();
    Q_INVOKABLE static void OnRecordVideoWorks();
    Q_INVOKABLE static void OnTeacherQualificationCertification();
    // The account
    Q_INVOKABLE void OnCleanUpData() { emit cleanUpWanted(); }
    Q_INVOKABLE void OnAccountCancellation() { emit cancellationWanted(); }
    Q_INVOKABLE void ExitClickLoad() { emit logOutWanted(); }

signals:
    void isOpenChanged();
    // The boxes have scripts of their own.
    void forceWanted();
    void cleanUpWanted();
    void cancellationWanted();
    void logOutWanted();

private:
    void setOpen(bool open);
    void loadAsync(const QString &ScenesNaem);

    bool m_isOpen = false;
};
