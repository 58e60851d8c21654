#pragma once
#include "teaching/rooms/PracticeSession.h"

/// The page of a practice room, for teacher and pupils. What goes on in the room is the PracticeSession's.
class RoomDetil : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(PracticeSession *session READ session CONSTANT)
public:
    static constexpr const char *PageName = "RoomDetil";

    /// Ends the visit.
    Q_INVOKABLE static void OnReturnClick();
    /// Opens the members page.
    Q_INVOKABLE static void OnDetailClick();
    /// Closes the page and nothing else: a pupil's session goes on.
    Q_INVOKABLE static void StudentExitClick();

    static PracticeSession *session() { return PracticeSession::instance; }
};

/// The box that leads a pupil from the room to the song library.
class RoomPrompt : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    static constexpr const char *PageName = "RoomPrompt";

    Q_INVOKABLE static void OnSureClick();
};
