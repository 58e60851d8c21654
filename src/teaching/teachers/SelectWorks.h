#pragma once
#include "engine/Statics.h"
#include "lists/PagedList.h"
#include "works/creations/CreationPosters.h"

/// The picker "SelectWorks", in which a user chooses the work whose video goes with the application to be a teacher.
class SelectWorks : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Tab tab MEMBER m_tab NOTIFY tabChanged)
    Q_PROPERTY(ListSource *works READ works CONSTANT)
    Q_PROPERTY(ListSource *drafts READ drafts CONSTANT)
    Q_PROPERTY(QString chosenId READ chosenId NOTIFY chosenIdChanged) // empty for none
public:
    static constexpr const char *PageName = "SelectWorks";
    using CreativeCenter = QK::WebAPI::Client::CreativeCenter;
    enum Tab { WorksTab, DraftsTab };
    Q_ENUM(Tab)

    static inline UserStatic<std::optional<CreativeCenter>> &VideoCreative = CreationPosters::VideoCreative;
    static inline Flag isSelectFinish; ///< the picker has been closed

    Q_INVOKABLE void OnUpWorks(int num);
    Q_INVOKABLE static void OnReturn();
    void DraftUpdate();

    ListSource *works() { return &m_works; }
    ListSource *drafts() { return &m_drafts; }
    QString chosenId() const { return *VideoCreative ? QString::number((*VideoCreative)->Id) : QString(); }

    void Awake() override;
    void Update(double) override;
    void onDestroy() override { isSelectFinish = true; }

signals:
    void tabChanged();
    void chosenIdChanged();

private:
    void CreationLoad();
    static bool isPublicVideo(const CreativeCenter &work) { return work.Published == 1 && !work.VideoUrl.isEmpty(); }

    Tab m_tab = WorksTab;
    PagedList<CreativeCenter> m_works{this, {.takes = &isPublicVideo}};
    PagedList<CreativeCenter> m_drafts{this};
};
