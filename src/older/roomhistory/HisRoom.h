#pragma once
#include "engine/Statics.h"
#include "lists/PagedList.h"
#include "works/square/SquareItems.h"

/// An early page of one past opening of a practice room. NowRoom has taken its place: nothing sets its statics, and nobody
/// reads the members that it loads.
class HisRoom : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariantMap heading MEMBER m_heading NOTIFY headingChanged)
    Q_PROPERTY(LoadState *load READ load CONSTANT)
public:
    using Opening = QK::WebAPI::Client::PracticerRoomHistory;
    using Users = QList<QK::WebAPI::Client::User>;

    static inline UserStatic<qint64> RoomIDs;
    static inline Flag isStartRoom; ///< asks to show the opening of the last UserList()
    static inline UserStatic<Users> RoomUser;

    void init(const Opening &opening);
    void UserList(const Opening &cbj);

    LoadState *load() { return &m_load; }
    void Awake() override { m_load.setEmpty(false); }
    void Update(double dt) override;

signals:
    void headingChanged();

private:
    Opening PraceRoomHistory;
    QVariantMap m_heading;
    Load<Users> m_load{this};
};

/// The source of an early list of teachers. Nothing fills it.
class DataTeacher : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListSource *teachers READ teachers CONSTANT)
public:
    ListSource *teachers() { return &m_teachers; }
    void Awake() override { m_teachers.Init({}); }

private:
    PagedList<SquareItems> m_teachers{this, {.firstWindow = 10, .step = 10}};
};
