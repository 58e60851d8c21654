#pragma once
#include "engine/Statics.h"
#include "webapi/Records.h"

/// What the parts of the open chat (compose bar, works picker, practice-room banner) and the pages behind them share.
class chatRoomDownManger {
public:
    enum Opening { NothingOpened = 0, OwnGroup = 1, OthersGroup = 2, OneToOne = 3 };

    // Set by game6manger::statrChat, before the chat's page is made
    static inline UserStatic<int> isOpen;         ///< an Opening, which the practice-room banner takes
    static inline UserStatic<QString> RoomUserID; ///< id of the conversation opened last; a practice room is stored under it
    static inline UserStatic<bool> isTimeStart;   ///< the practice room's hours need no check: it is done, or there is no group
    static inline UserStatic<int> isRole;         ///< 400 for the owner of the group opened last, 200 for its other members

    // The practice room
    static inline UserStatic<qint64> roomID; ///< its present opening; 0 until one was fetched
    static inline UserStatic<bool> isCreate; ///< the form has made or changed it

    // The works picker
    static inline UserStatic<QList<QK::WebAPI::Client::CreativeCenter>> OpusPosterData; ///< on offer
    static inline UserStatic<QList<QK::WebAPI::Client::CreativeCenter>> XMLAll;         ///< marked, in the order of their marking
};
