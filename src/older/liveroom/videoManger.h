#pragma once
#include "device/PianoHandle.h"
#include "live/session/RoomVisit.h"
#include "older/liveroom/BLE_messge_Manger_Ble.h"
#include "older/liveroom/LiveTextLink.h"

/// The controller of live rooms and video calls as they once were, with a page for its buttons. The keys of a call go as
/// text over a link to its live server, and the piano is told of them over the older text link. The others are to be
/// told the address by other means: nobody hears the texts that are sent for it.
class videoManger : public RoomVisit {
    Q_OBJECT
    QML_NAMED_ELEMENT(VideoManger)
    Q_PROPERTY(QString acceptRoomid MEMBER acceptRoomid NOTIFY changed) // the partner of a call, or the anchor to watch
    Q_PROPERTY(QString fayaIp MEMBER fayaIp NOTIFY changed)
    Q_PROPERTY(int fayaPort MEMBER fayaPort NOTIFY changed)
    Q_PROPERTY(VideoSource nowVideoSource MEMBER nowVideoSource NOTIFY changed)
    Q_PROPERTY(bool cameraOn READ isOnAir NOTIFY changed)
    Q_PROPERTY(QStringList views MEMBER m_views NOTIFY changed)
    Q_PROPERTY(bool isMuted MEMBER m_isMuted NOTIFY changed)
    Q_PROPERTY(bool isMirrored MEMBER m_isMirrored NOTIFY changed)
    Q_PROPERTY(QString PianoSendID MEMBER PianoSendID NOTIFY changed)
    Q_PROPERTY(int leadMs MEMBER m_leadMs NOTIFY changed)
    Q_PROPERTY(bool serviceState MEMBER m_serviceState NOTIFY statusChanged)
    Q_PROPERTY(int PianoState MEMBER m_pianoState NOTIFY statusChanged)
public:
    enum VideoSource { Nothing, Room, Call };
    Q_ENUM(VideoSource)

    videoManger() : RoomVisit(nullptr, nullptr) {}

    /// Opens the user's live room, or watches that of `acceptRoomid`; without one, the room last joined on the live list.
    Q_INVOKABLE void enterRoomClick(bool isCreat);
    /// Joins this call, or calls `acceptRoomid` when it is empty.
    Q_INVOKABLE void enterRoomClick(const QString &roomID);
    Q_INVOKABLE void acceptRoomClick() { enterRoomClick(acceptRoomid + CallSuffix); }
    /// Ends a call, and tells the partner if asked to.
    Q_INVOKABLE void offRoomclick(bool isneedSend);
    /// Leaves the live room.
    Q_INVOKABLE void retrunRoom() { leave(); }

    /// Camera and microphone.
    Q_INVOKABLE void OnToggleCamera(bool value);
    Q_INVOKABLE void qieHuanCamere();
    /// Whether the others see this camera's picture mirrored, until the room is left.
    Q_INVOKABLE void isJingxiang(bool istrue);
    /// Hides this user's picture, or shows it again. The sound goes on.
    Q_INVOKABLE void OnMuteRemoteVideo(const QString &userId, bool mute);
    /// The large view and the small one change places.
    Q_INVOKABLE void SamllV1click();
    /// This member's piano is heard from now on.
    Q_INVOKABLE void changePianoIsCanSend(const QString &id);

    void Awake() override;
    void Update(double dt) override;
    void onDestroy() override { leave(); }

signals:
    void statusChanged();

private:
    static inline const QString CallSuffix = "1v1", RoomSuffix = "zhiboRoom";

    QString holder() const override { return PianoSendID; }
    void onEntered(const QString &serverIp, int serverPort) override;
    void onVideo(const QString &userId, bool available) override;
    void onUserLeft(const QString &) override {}
    void onFailed(const QString &why) override;
    void onLost(const QString &) override { onFailed("连接已断开"); }

    bool begin(VideoSource source, const rtc::RoomParams &room);
    void leave(bool tellsServers = true);
    void PianoIsCanSendChange(const QString &id);
    void takePiano(bool sends);
    void takeText(const QByteArray &text);

    LiveTextLink m_link;
    PianoHandle m_piano;
    VideoSource nowVideoSource = Nothing;
    QString RoomID, PianoSendID, acceptRoomid, fayaIp, m_group;
    int fayaPort = 0, m_leadMs = 0, m_pianoState = PianoResync::Idle;
    bool m_owns = false, m_serviceState = false, m_isMuted = false, m_isMirrored = false;
    QStringList m_views; // whose pictures are up, the large one first; "" is the own camera
    QByteArray m_rest;   // the beginning of an item whose end has yet to come
};
