#pragma once
#include "engine/SceneScript.h"

/// The user's last result in the staff game on the open song, fetched on coming back from a run. Both texts are empty
/// until then.
class OldGrade : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString practiceTime MEMBER m_practiceTime NOTIFY changed)
    Q_PROPERTY(QString grade MEMBER m_grade NOTIFY changed)
public:
    void Update(double dt) override;

signals:
    void changed();

private:
    void GetOldGradeList();
    QString m_practiceTime, m_grade;
};
