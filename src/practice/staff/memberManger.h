#pragma once
#include "engine/SceneScript.h"
#include "practice/judge/DefenSlider.h"
#include "practice/judge/Tally.h"

/// The member tile: for how long the pupil has been practising here, and the scores of the last run.
class memberManger : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(MemberScript)
    QML_UNCREATABLE("a part of UIManger")
    Q_PROPERTY(QString playTime READ playTimeText NOTIFY playTimeChanged)
    Q_PROPERTY(QList<int> achievements READ achievements NOTIFY achievementsChanged) // in all, notes, dynamics, values
public:
    using SceneScript::SceneScript;

    /// "01:02:05"
    static QString floatToTime(double time)
    {
        const int seconds = int(time);
        return QString::asprintf("%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
    }

    void Update(double dt) override
    {
        if (const int before = int(std::exchange(m_playSeconds, m_playSeconds + dt)); int(m_playSeconds) != before)
            emit playTimeChanged();
    }
    /// The numbers that the bars of the result panel end on: both are on the screen together.
    void show(const Grade &grade)
    {
        const auto label = [&](int score) { return DefenSlider(grade.ratios[score]).lastLabel(); };
        const int dynamics = label(0), notes = label(1), values = label(2);
        m_achievements = {(dynamics + notes + values) / 3, notes, dynamics, values};
        emit achievementsChanged();
    }
    QString playTimeText() const { return floatToTime(m_playSeconds); }
    QList<int> achievements() const { return m_achievements; }

signals:
    void playTimeChanged();
    void achievementsChanged();

private:
    double m_playSeconds = 0;
    QList<int> m_achievements{100, 100, 100, 100};
};
