#pragma once
#include "lists/PagedList.h"

/// The rows of the live tab. One reply has all rooms, and a pull-up shows ten more.
struct DroupLiveSource : PagedList<QK::WebAPI::Client::LiveRoom> {
    explicit DroupLiveSource(SceneScript *owner) : PagedList(owner, {.firstWindow = 10, .step = 10}) {}
};

/// The live tab, "ZhiboPage": the classes that are on, and a word on practice rooms.
class LiveMessPage : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Panel panel READ panel NOTIFY panelChanged)
    Q_PROPERTY(ListSource *rooms READ rooms CONSTANT)
public:
    enum Panel { LiveRooms = 1, PracticeRooms = 2 };
    Q_ENUM(Panel)

    static constexpr const char *PageName = "ZhiboPage";

    /// The folder of the user's stored rooms, likes and follows.
    static QString LiveRoomPath();

    Q_INVOKABLE void OnAllLiveClick();
    Q_INVOKABLE void OnPricticeClick() { select(PracticeRooms); }
    /// Fetches rooms, likes and follows again, behind the rooms that are shown.
    void LoadingDataw();

    Panel panel() const { return SelectType; }
    ListSource *rooms() { return &m_rooms; }

    void Awake() override;
    void Update(double dt) override;

signals:
    void panelChanged();

private:
    void startAnew();
    void select(Panel panel);

    Panel SelectType = LiveRooms;
    DroupLiveSource m_rooms{this};
    bool m_isOnTop = true;
    double m_staleAt = 0; // on the real clock
};
