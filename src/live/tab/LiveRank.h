#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"
#include "webapi/Records.h"

/// The script of a live room's card (LiveCard.qml). Cards are recycled.
class LiveRank : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant record READ record WRITE setRecord NOTIFY itemChanged) // a LiveRoom
    Q_PROPERTY(QString anchorId READ anchorId NOTIFY itemChanged)
    Q_PROPERTY(QString title READ title NOTIFY itemChanged)
    Q_PROPERTY(QString topic READ topic NOTIFY itemChanged)
    Q_PROPERTY(QString cover READ cover NOTIFY itemChanged)
    Q_PROPERTY(int likes READ likes NOTIFY likesChanged)
    Q_PROPERTY(bool liked READ isLiked NOTIFY likesChanged)
public:
    using LiveRoom = QK::WebAPI::Client::LiveRoom;

    static inline UserStatic<QString> roomsID; ///< the anchor of the room last joined
    static inline base::Event<> joining;       ///< a piano on the older text link then forgets the song that it was sent

    LiveRank();

    void SetItemData(const LiveRoom &item);
    /// Joins the class.
    Q_INVOKABLE void OnLiveClick();
    /// The head: opens the anchor's page.
    Q_INVOKABLE void OnUserPageClick();

    QVariant record() const { return QVariant::fromValue(LiveRoomData); }
    void setRecord(const QVariant &record) { SetItemData(record.value<LiveRoom>()); }
    QString anchorId() const { return QString::number(LiveRoomData.UserId); }
    QString title() const { return LiveRoomData.Title.simplified(); }
    QString topic() const { return LiveRoomData.Profile.simplified(); }
    QString cover() const { return LiveRoomData.CoverImg; }
    int likes() const;
    bool isLiked() const;

signals:
    void itemChanged();
    void likesChanged();

private:
    LiveRoom LiveRoomData;
};
