#pragma once
#include "engine/RecordList.h"
#include "engine/SceneScript.h"

#include <QStringList>

class LiveBroadcast;
class PianoSharing;
class conversation;

/// The session of a live class or a call: the one object that knows the room, the user's role, who holds the piano and
/// which pictures are up. It lives as long as the main scene, and tells the user when something fails.
class Video_KAVUUI : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("there is one, Video_KAVUUI::instance")
    Q_PROPERTY(VideoMode videoMode READ videoMode NOTIFY roomChanged)
    Q_PROPERTY(bool entering READ isEntering NOTIFY roomChanged)
    Q_PROPERTY(QString RoomID READ RoomID NOTIFY roomChanged)
    Q_PROPERTY(bool isOwner READ isOwner NOTIFY roomChanged)
    Q_PROPERTY(bool ownerPresent READ isOwnerPresent NOTIFY roomChanged)
    Q_PROPERTY(QString interruption READ interruption NOTIFY roomChanged)
    Q_PROPERTY(bool onAir READ isOnAir NOTIFY onAirChanged)
    Q_PROPERTY(bool microphoneOn READ isMicrophoneOn NOTIFY microphoneChanged)
    Q_PROPERTY(QString authorityId READ authorityId NOTIFY authorityChanged)
    Q_PROPERTY(QStringList views READ views NOTIFY viewsChanged)
    // The co-host link
    Q_PROPERTY(LinkState linkState READ linkState NOTIFY linkChanged)
    Q_PROPERTY(QString Lianxian READ Lianxian NOTIFY linkChanged)
    Q_PROPERTY(bool Connect_ing READ Connect_ing NOTIFY linkChanged)
    Q_PROPERTY(bool canEndLink READ canEndLink NOTIFY linkChanged)
    Q_PROPERTY(QString guanzhongID READ guanzhongID NOTIFY linkChanged)
    Q_PROPERTY(QAbstractItemModel *requests READ requests CONSTANT)
    Q_PROPERTY(int Numberofpeople READ Numberofpeople NOTIFY linkChanged)
public:
    enum VideoMode { Idle, InClass, InCall };
    Q_ENUM(VideoMode)
    enum LinkState { NoLink, Asking, Linked };
    Q_ENUM(LinkState)
    enum Ending { Left, Failed, OwnerLeft, Lost };
    Q_ENUM(Ending)

    static inline Video_KAVUUI *instance = nullptr; ///< null outside the main scene

    Video_KAVUUI();
    ~Video_KAVUUI() override;

    /// Opens the user's class, whose room record must exist. Ends in entered() or in classEnded(Failed).
    Q_INVOKABLE void Creat_LiveBroadcast();
    /// Joins this anchor's class, after leaving what runs.
    Q_INVOKABLE void Join_LiveBroadcast(const QString &id);
    /// Leaves the class, if there is one.
    Q_INVOKABLE void retrunRoom_LiveBroadcast();

    Q_INVOKABLE void request_Connect();
    /// Grants the request in this row of `requests`.
    Q_INVOKABLE void agree_Connect(int row);
    /// Ends the link, as the anchor or as the co-host.
    Q_INVOKABLE void stop_Connect();

    /// Calls this user, after leaving a class.
    Q_INVOKABLE void conversation_Launch(const QString &calleeId);

    /// The own camera before a class, to be looked at. It doesn't touch the camera of a class or a call.
    Q_INVOKABLE void ShowMyCamare_LiveBroadcast(bool shown, bool frontCamera = true);
    Q_INVOKABLE void OnSwitchCamera();
    Q_INVOKABLE void setMicrophoneOn(bool on);

    VideoMode videoMode() const;
    bool isEntering() const;
    /// The class's room, which is its anchor's id; empty outside a class.
    QString RoomID() const;
    bool isOwner() const;
    bool isOwnerPresent() const;
    /// Whose line is interrupted, in words for the user; else empty.
    QString interruption() const;
    bool isOnAir() const;
    bool isMicrophoneOn() const;
    QString authorityId() const;
    /// Whose pictures are up in a class, the owner's first. An empty id is the own camera.
    QStringList views() const;

    LinkState linkState() const;
    /// The text of the link button.
    QString Lianxian() const;
    /// At the anchor: a grant or a link stands, and no other request can be granted.
    bool Connect_ing() const;
    bool canEndLink() const;
    /// The co-host, from the grant on; else empty.
    QString guanzhongID() const;
    /// The anchor's pending requests, with the role `ID`.
    QAbstractItemModel *requests() { return &m_requests; }
    int Numberofpeople() const;

    PianoSharing *sharing() const { return m_sharing; }
    conversation *call() const { return m_call; }

    void onDestroy() override;

signals:
    void entered();
    void classEnded(Video_KAVUUI::Ending ending);
    /// The answer to joining the class's chat group.
    void groupJoined(bool ok);
    /// A class has gone from the server's list.
    void roomListChanged();

    void roomChanged();
    void onAirChanged();
    void microphoneChanged();
    void authorityChanged();
    void viewsChanged();
    void linkChanged();

private:
    struct Request {
        QString ID;
        template <class Self, class Visit> static void eachField(Self &self, Visit &&visit) { visit("ID", self.ID); }
    };
    /// What the signals have last told.
    struct Told {
        std::tuple<VideoMode, bool, QString, bool, QString> room{Idle, false, {}, true, {}};
        std::tuple<LinkState, QString, QStringList> link{};
        QStringList views;
        bool onAir = false, microphoneOn = false;
    };

    void leaveAll();
    void followPushOut();
    void tellChanges();
    void tellOfNoMicrophone();

    PianoSharing *m_sharing;
    LiveBroadcast *m_class;
    conversation *m_call;
    RecordList<Request> m_requests;
    Told m_told;
};
