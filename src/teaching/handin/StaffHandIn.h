#pragma once
#include "teaching/handin/HandInForm.h"

#include <QPointer>

class RunResult;

/// The page "teacherBG" over the staff screen: saves the run that has just ended, and hands it in.
class StaffHandIn : public HandInForm {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void UpReportToTecherSure();
    Q_INVOKABLE void UpReportToTecherOFF();

    void Awake() override;

private:
    void onSavingChanged();
    void sendSavedRun();
    void onSent(int acceptedCount, bool byAll) override;

    QPointer<RunResult> m_result;
    bool m_awaitsSave = false;
};
