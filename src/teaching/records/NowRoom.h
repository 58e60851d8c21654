#pragma once
#include "engine/Statics.h"
#include "teaching/records/RoomSources.h"
#include "teaching/rooms/PracticeSession.h"

/// The teacher's page of those who practise, or have practised, in one opening of a room.
class NowRoom : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListSource *members READ members CONSTANT)
    Q_PROPERTY(PracticeSession *session READ session CONSTANT) // in the present opening: it counts who is there
public:
    static constexpr const char *PageName = "HistoryUser";

    static inline UserStatic<qint64> RoomIDs;   ///< the opening
    static inline UserStatic<bool> isStartRoom; ///< it is the present one, so its records may still grow

    /// Opens the page for the present opening, or for a past one.
    static void init(const QK::WebAPI::Client::PracticerRoom &room, qint64 openingId);
    static void init(const QK::WebAPI::Client::PracticerRoomHistory &opening);

    /// Opens the records of the member in this row.
    Q_INVOKABLE void OnPracticeClick(int row);
    Q_INVOKABLE static void ReturnClick();

    ListSource *members() { return &RoomUser; }
    static PracticeSession *session();
    void Awake() override;

private:
    NowUserList RoomUser{this};
};
