#pragma once
#include "teaching/records/RoomSources.h"
#include "teaching/replay/Practice_Room.h"
#include "teaching/rooms/LivePiano.h"

/// The teacher's page of the past openings of a group's room. The piano stays in live play while it is open.
class RoomHistory : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString groupId MEMBER m_groupId NOTIFY groupIdChanged)
    Q_PROPERTY(ListSource *openings READ openings CONSTANT)
    Q_PROPERTY(QString head READ head CONSTANT) // the teacher's own
public:
    static constexpr const char *PageName = "RoomHistory";

    static inline Flag &isClear = Practice_Room::isClear;

    /// Opens the members of the opening in this row.
    Q_INVOKABLE void onEntre(int row);
    /// "18:00-19:00" for the `record` of a row.
    Q_INVOKABLE static QString windowOf(const QVariant &opening);
    Q_INVOKABLE static void Return();

    ListSource *openings() { return &practicerRoomHistories; }
    static QString head();

    void Awake() override;
    void onDestroy() override { m_piano.reset(); }

signals:
    void groupIdChanged();

private:
    void TeachRoomData();

    QString m_groupId;
    HistorTeachSource practicerRoomHistories{this};
    std::shared_ptr<LivePiano> m_piano = LivePiano::share();
};
