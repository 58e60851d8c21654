#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"

#include <QDateTime>

/// The summary that a pupil gets after a practice session. Its back button leaves the record open.
class StudentRoomExit : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString head READ head CONSTANT)
    Q_PROPERTY(QString userNickname READ userNickname CONSTANT)
    Q_PROPERTY(QString praictiseTime READ praictiseTime CONSTANT)
    Q_PROPERTY(int practiseData READ practiseData CONSTANT)
    Q_PROPERTY(bool saving MEMBER m_saving NOTIFY savingChanged)
public:
    static constexpr const char *PageName = "StudentExit";

    static inline UserStatic<QDateTime> StartTime, EndTime;
    static inline UserStatic<int> EndID; ///< of the session's last key

    /// Closes the record, and then the page.
    Q_INVOKABLE void OnEndPractiseClick();
    Q_INVOKABLE static void OnReturnClick();

    static int GetSubMinutes(const QDateTime &start, const QDateTime &end) { return int(std::abs(start.secsTo(end)) / 60); }

    static QString head();
    static QString userNickname();
    static QString praictiseTime() { return QString::number(GetSubMinutes(StartTime, EndTime)) + "min"; }
    /// A press and its release have an id each, counted from 0.
    static int practiseData() { return (EndID + 1) / 2; }

signals:
    void savingChanged();

private:
    void setSaving(bool saving);
    bool m_saving = false;
};
