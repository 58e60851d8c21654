#pragma once
#include "teaching/homework/WorkData.h"

#include <QtQml/qqmlregistration.h>

/// What the rows and the received view say about a WorkData. What the record doesn't hold gives an empty text.
struct WorkTexts {
    Q_GADGET
    QML_VALUE_TYPE(workTexts)
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString poster MEMBER poster)
    Q_PROPERTY(QString composer MEMBER composer)
    Q_PROPERTY(int level MEMBER level)
    Q_PROPERTY(QString teacher MEMBER teacher)
    Q_PROPERTY(QString teacherFace MEMBER teacherFace)
    Q_PROPERTY(QString time MEMBER time)
    Q_PROPERTY(QString deadline MEMBER deadline)
    Q_PROPERTY(QString asked MEMBER asked)
    Q_PROPERTY(QStringList facts MEMBER facts)
    Q_PROPERTY(QString grade MEMBER grade)
    Q_PROPERTY(QString state MEMBER state)
    Q_PROPERTY(QString note MEMBER note)
    Q_PROPERTY(QString comment MEMBER comment)
public:
    static WorkTexts of(const WorkData &work);
    /// "专业版--跟弹"
    static QString versionAndMode(const ToolBox::Work &card);
    static QString timeText(const QDateTime &time) { return time.toLocalTime().toString("yyyy年M月d日 HH:mm"); }

    QString title, poster, composer;
    int level = 0;
    QString teacher, teacherFace, time, deadline;
    QString asked;     ///< for a hand-in: what the homework that it answers asked for
    QStringList facts; ///< what a homework asks, or what a run has reached
    QString grade, state;
    QString note; ///< the teacher's postscript, or the pupil's remark
    QString comment;
};
