#pragma once
#include "engine/Statics.h"
#include "teaching/handin/HandInForm.h"

/// The page "teachSubmitPage": the hand-in of a saved run, from a row of the homework page.
class SubmitWork : public HandInForm {
    Q_OBJECT
    QML_ELEMENT
public:
    static constexpr const char *PageName = "teachSubmitPage";

    enum Opener { Nobody, ExerciseCard, ExamCard };
    static inline UserStatic<int> Pagesubmit; ///< the Opener, whose statics name the run
    static inline UserStatic<int> sort_id;    ///< the last run that was accepted from an exam card

    Q_INVOKABLE void OnSubmitsClick();
    Q_INVOKABLE void OnReturnClick();

    void Awake() override;

private:
    void submitData(const Run &run);
    void onSent(int acceptedCount, bool byAll) override;
};
