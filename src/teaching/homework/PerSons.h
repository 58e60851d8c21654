#pragma once
#include "engine/Statics.h"
#include "lists/PagedList.h"
#include "social/conversations/MessData.h"
#include "teaching/homework/WorkData.h"

/// The pupil's homework page ("PerSonCen"). A tab loads whenever it is shown, and after a hand-in; until then, and when
/// that fails, it shows what it had last time.
class PerSons : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Tab tab MEMBER m_tab NOTIFY tabChanged)
    Q_PROPERTY(ListSource *openHomework READ openHomework CONSTANT)
    Q_PROPERTY(ListSource *homeworkHistory READ homeworkHistory CONSTANT)
    Q_PROPERTY(ListSource *practiceHistory READ practiceHistory CONSTANT)
public:
    static constexpr const char *PageName = "PerSonCen";

    enum Tab { OpenHomework, HomeworkHistory, PracticeHistory };
    Q_ENUM(Tab)

    static inline Flag &isStartWork = MessData::isStartWork;

    Q_INVOKABLE void WorkClick() { select(OpenHomework); }
    Q_INVOKABLE void HistoryClick() { select(HomeworkHistory); }
    Q_INVOKABLE void OnPractiseHistoryClick() { select(PracticeHistory); }
    /// The page has come into sight again.
    Q_INVOKABLE void shownAgain() { m_loadWanted = true; }
    // No control calls these.
    Q_INVOKABLE static void Intent();
    Q_INVOKABLE static void RefuseClick();
    Q_INVOKABLE static void WorkRefuseClick();
    // Nor these, which have no effect: the rows have their own buttons for handing in, playing and viewing.
    Q_INVOKABLE static void SumitPageClick() {}
    Q_INVOKABLE static void PlayClick() {}
    Q_INVOKABLE static void CheckClick() {}

    ListSource *openHomework() { return &m_lists[OpenHomework]; }
    ListSource *homeworkHistory() { return &m_lists[HomeworkHistory]; }
    ListSource *practiceHistory() { return &m_lists[PracticeHistory]; }

    void Awake() override;
    void Update(double) override;

signals:
    void tabChanged();

private:
    void select(Tab tab);
    void load();

    Tab m_tab = OpenHomework;
    bool m_loadWanted = true;
    bool m_started[3] = {};
    PagedList<WorkData> m_lists[3] = {PagedList<WorkData>(this), PagedList<WorkData>(this), PagedList<WorkData>(this)};
};
