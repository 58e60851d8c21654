#include "live/rtc/Client.h"

#include "base/Guarded.h"
#include "live/rtc/Publisher.h"
#include "live/rtc/Screen.h"
#include "live/rtc/Subscriber.h"

#include <QJsonArray>
#include <QSet>

#include <map>

namespace rtc {

static const QString NoAnswer = "网络连接失败，请稍后重试", NoServer = "无法连接直播服务器，请稍后重试", CallOver = "通话已结束";

// Those who talk need a short delay, the audience a steady one.
static int bufferMsOf(Role role) { return role == Role::Anchor ? 200 : 400; }

TicketReply askDoor(const RoomParams &params)
{
    using QK::WebAPI::Client::VideoDoor;
    if (params.scene == Scene::Live)
        return VideoDoor::EnterClass(params.ownerId.toLongLong());
    if (params.calleeId.isEmpty())
        return VideoDoor::AnswerCall(params.ownerId.toLongLong());
    return VideoDoor::StartCall(params.calleeId.toLongLong());
}

/// A user who is seen and heard. Pictures and sound have a connection each, which copes far better with lost packets.
struct Client::Remote {
    Remote(Signalling &signalling, const QString &userId, std::shared_ptr<SoundBuffer> voice, int bufferMs)
        : voice(voice), pictures(signalling, userId, {.kind = Connection::ReceivesPictures, .picture = screen.input()}, bufferMs),
          sound(signalling, userId, {.kind = Connection::ReceivesSound, .sound = writeTo(voice)}, bufferMs)
    {}
    static std::function<void(std::span<const qint16>)> writeTo(std::weak_ptr<SoundBuffer> voice)
    {
        return [voice](std::span<const qint16> samples) {
            if (const auto heard = voice.lock())
                heard->write(samples);
        };
    }

    Screen screen;
    std::shared_ptr<SoundBuffer> voice;
    Subscriber pictures, sound;
};

/// All that ends when the room is left.
struct Client::Visit {
    ~Visit() { cancel.cancel(); }
    QString userId() const { return QString::number(signalling->ticket().UserId); }

    RoomParams params;
    base::CancelToken cancel;
    Mailbox mailbox;
    QTimer patience;
    bool isIn = false;
    QSet<QString> onAir, watched;
    std::unique_ptr<Signalling> signalling;
    std::unique_ptr<Publisher> publisher;
    std::map<QString, std::unique_ptr<Remote>> remotes;
};

Client::Client(Devices devices, std::function<TicketReply(const RoomParams &)> door)
    : m_devices(std::move(devices)), m_door(std::move(door)), m_playback(std::make_shared<Playback>()),
      m_broadcast(std::make_shared<Broadcast>(m_playback))
{}

Client::~Client() { m_stopOwnPictures.cancel(); }

void Client::enterRoom(const RoomParams &params)
{
    exitRoom();
    m_visit = std::make_unique<Visit>();
    m_visit->params = params;
    connect(&m_visit->patience, &QTimer::timeout, this, [this] { end(NoServer); });
    m_visit->patience.start(std::chrono::seconds(30));
    m_doorQueue.run([this, door = m_door, params, cancel = m_visit->cancel, address = m_visit->mailbox.address()] {
        if (!guarded("video module", Media::get))
            return address.post([this] { end("这台设备无法使用视频功能"); });
        const base::CancelScope scope(cancel);
        if (!cancel.cancelled())
            address.post([this, reply = door(params)] { connectTo(reply); });
    });
    updateOwnPictures();
}

void Client::exitRoom()
{
    if (!m_visit)
        return;
    m_visit->watched.clear();
    updateRemotes();
    m_visit.reset();
    updateOwnPictures();
}

void Client::connectTo(const TicketReply &reply)
{
    if (!reply || reply->Code != 0 || !reply->Data)
        return end(reply && !reply->Msg.isEmpty() ? reply->Msg : NoAnswer);
    m_visit->signalling = std::make_unique<Signalling>(*reply->Data);
    Signalling *signalling = m_visit->signalling.get();
    const qint64 ownHandle = reply->Data->HandleId;
    connect(signalling, &Signalling::lost, this, [this] { end(NoServer); });
    connect(signalling, &Signalling::claimed, this, [=, this] {
        const QJsonObject list{{"request", "listparticipants"}, {"room", signalling->ticket().Room}};
        signalling->message(ownHandle, list, {}, [this](const QJsonObject &answer) {
            takeMembers(Signalling::roomData(answer).value("participants").toArray());
        });
    });
    connect(signalling, &Signalling::eventCame, this, [=, this](qint64 handle, const QJsonObject &event) {
        if (handle == ownHandle && m_visit->isIn)
            takeEvent(Signalling::roomData(event));
    });
}

void Client::takeMembers(const QJsonArray &members)
{
    const auto isMember = [&](const QString &userId) {
        return std::any_of(members.begin(), members.end(), [&](const QJsonValue &member) { return member["id"] == userId; });
    };
    if (m_visit->params.scene == Scene::VideoCall && !isMember(m_visit->params.ownerId))
        return end(CallOver);
    if (!isMember(m_visit->userId()))
        return end(NoServer);
    m_visit->isIn = true;
    m_visit->patience.stop();
    tell([this, ticket = m_visit->signalling->ticket()] { emit entered(ticket.TcpIp, ticket.TcpPort); });
    m_visit->publisher = std::make_unique<Publisher>(*m_visit->signalling, m_broadcast);
    connect(m_visit->publisher.get(), &Publisher::gaveUp, this, [this] { end(NoServer); });
    switchRole(m_visit->params.role);
    for (const QJsonValue &member : members)
        if (member["publisher"].toBool())
            cameOnAir(member["id"].toString());
}

void Client::takeEvent(const QJsonObject &data)
{
    // In news of the user themselves, "ok" stands for the id.
    if (data["videoroom"] == "destroyed") {
        left(m_visit->params.ownerId); // that news may not have come first
        end({});
    } else if (data["leaving"] == "ok") {
        end({});
    } else if (data.contains("leaving") || data.contains("kicked")) {
        left(data["leaving"].toString(data["kicked"].toString()));
    } else if (data.contains("unpublished")) {
        wentOffAir(data["unpublished"].toString());
    }
    for (const QJsonValue &publisher : data["publishers"].toArray())
        cameOnAir(publisher["id"].toString());
}

void Client::cameOnAir(const QString &userId)
{
    if (userId == m_visit->userId() || m_visit->onAir.contains(userId))
        return;
    m_visit->onAir.insert(userId);
    updateRemotes();
    tell([=, this] { emit remoteUserEntered(userId); });
    tell([=, this] { emit userVideoAvailable(userId, true); });
}

void Client::wentOffAir(const QString &userId)
{
    if (!m_visit->onAir.remove(userId))
        return;
    updateRemotes();
    tell([=, this] { emit userVideoAvailable(userId, false); });
}

void Client::left(const QString &userId)
{
    wentOffAir(userId);
    if (userId != m_visit->userId())
        tell([=, this] { emit remoteUserLeft(userId); });
}

void Client::end(const QString &whyNotEntered)
{
    tell([=, this] {
        const bool wasIn = m_visit->isIn;
        exitRoom();
        if (wasIn)
            emit roomLost();
        else
            emit enterFailed(whyNotEntered);
    });
}

void Client::tell(std::function<void()> signal) { m_visit->mailbox.address().post(std::move(signal)); }

void Client::switchRole(Role role)
{
    if (!m_visit)
        return;
    m_visit->params.role = role;
    if (m_visit->publisher)
        m_visit->publisher->setOnAir(role == Role::Anchor);
    for (const auto &[userId, remote] : m_visit->remotes)
        for (Subscriber *subscriber : {&remote->pictures, &remote->sound})
            subscriber->setBufferMs(bufferMsOf(role));
    updateOwnPictures();
}

void Client::startRemoteView(const QString &userId)
{
    if (!m_visit)
        return;
    m_visit->watched.insert(userId);
    updateRemotes();
}

void Client::stopRemoteView(const QString &userId)
{
    if (m_visit && m_visit->watched.remove(userId))
        updateRemotes();
}

void Client::updateRemotes()
{
    const QSet<QString> wanted = m_visit->watched & m_visit->onAir;
    auto &remotes = m_visit->remotes;
    for (auto remote = remotes.begin(); remote != remotes.end();) {
        if (wanted.contains(remote->first)) {
            ++remote;
        } else {
            pictureGone(remote->first);
            remote = remotes.erase(remote);
        }
    }
    for (const QString &userId : wanted) {
        auto &remote = remotes[userId];
        if (remote)
            continue;
        remote = std::make_unique<Remote>(*m_visit->signalling, userId, m_playback->addVoice(), bufferMsOf(m_visit->params.role));
        connect(&remote->screen, &Screen::pictureChanged, this, [=, this] { emit frameChanged(userId); });
        connect(&remote->screen, &Screen::messageCame, this,
                [=, this](const QByteArray &text) { emit seiReceived(userId, text); });
    }
    if (remotes.empty())
        m_speaker.reset();
    else if (!m_speaker)
        m_speaker = m_devices.openSpeaker([playback = m_playback](std::span<qint16> samples) { playback->fill(samples); });
}

QImage Client::frame(const QString &userId) const
{
    if (userId.isEmpty())
        return m_ownScreen ? m_ownScreen->picture() : QImage();
    return m_visit && m_visit->remotes.contains(userId) ? m_visit->remotes.at(userId)->screen.picture() : QImage();
}

void Client::pictureGone(const QString &userId)
{
    QMetaObject::invokeMethod(
        this, [=, this] { emit frameChanged(userId); }, Qt::QueuedConnection);
}

void Client::updateOwnPictures()
{
    const bool wanted = m_cameraWanted || (m_visit && m_visit->params.role == Role::Anchor);
    if (wanted && !m_ownScreen) {
        m_ownScreen = std::make_unique<Screen>();
        connect(m_ownScreen.get(), &Screen::pictureChanged, this, [this] { emit frameChanged({}); });
        m_broadcast->startPictures(m_stopOwnPictures,
                                   [show = m_ownScreen->input()](const QImage &picture) { show(picture, {}); });
    } else if (!wanted && m_ownScreen) {
        std::exchange(m_stopOwnPictures, {}).cancel();
        m_ownScreen.reset();
        pictureGone({});
    }
}

void Client::startLocalPreview(bool frontCamera)
{
    if (std::exchange(m_cameraWanted, true))
        return;
    m_frontCamera = frontCamera;
    reopenCamera();
}

void Client::stopLocalPreview()
{
    m_cameraWanted = false;
    reopenCamera();
}

void Client::switchCamera(bool frontCamera)
{
    if (std::exchange(m_frontCamera, frontCamera) != frontCamera)
        reopenCamera();
}

void Client::reopenCamera()
{
    m_camera.reset();
    m_broadcast->setPicture({});
    if (m_cameraWanted)
        m_camera = m_devices.openCamera(m_frontCamera, std::bind_front(&Broadcast::setPicture, m_broadcast));
    updateOwnPictures();
}

void Client::setBeautyStyle(const BeautyParams &beauty) { m_broadcast->setBeauty(beauty); }
void Client::setEncoderMirror(bool mirrored) { m_broadcast->setMirrored(mirrored); }

void Client::startLocalAudio()
{
    if (m_microphone)
        return;
    const auto heard = std::make_shared<SoundBuffer>();
    m_microphoneNews = std::make_unique<Mailbox>();
    const auto missing = [this, address = m_microphoneNews->address()] {
        address.post([this] {
            m_microphone.reset();
            emit microphoneMissing();
        });
    };
    m_microphone = m_devices.openMicrophone([heard](const capture::Sound &sound) { heard->write(sound.samples); }, missing);
    m_broadcast->setMicrophone(heard);
}

void Client::stopLocalAudio()
{
    m_broadcast->setMicrophone(nullptr);
    m_microphoneNews.reset();
    m_microphone.reset();
}

void Client::sendSEIMsg(const QByteArray &message) { m_broadcast->addMessage(message); }

}
