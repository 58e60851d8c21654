#pragma once
#include "teaching/records/RoomSources.h"

/// The page on which a pupil sees who else practises in the room.
class StudentPerson : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(qint64 openingId MEMBER m_openingId NOTIFY openingIdChanged)
    Q_PROPERTY(ListSource *members READ members CONSTANT)
public:
    static constexpr const char *PageName = "StudentPerson";

    static void open(qint64 openingId);

    ListSource *members() { return &UsersData; }
    void Awake() override;

signals:
    void openingIdChanged();

private:
    qint64 m_openingId = 0;
    UserSource UsersData{this};
};
