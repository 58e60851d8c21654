#include "live/session/KAVUEntrance.h"

#include "base/Debugger.h"
#include "live/views/DataManager.h"
#include "live/views/VideoService.h"
#include "messaging/IMSDK.h"
#include "messaging/ToolBox.h"
#include "social/LiveComments.h"

void KAVUEntrance::Init() { DataManager::GetInstance().useLiveEncoding(); }

void KAVUEntrance::sendTokenMessge(const QString &data, const QString &id, bool isGroup1, bool online, QObject *owner,
                                   std::function<void(const Sent &)> done)
{
    auto &service = IMSDK::get();
    const ToolBox::customMessage payload{ToolBox::customMessageType::Token, data};
    const auto message = service.newMessage(isGroup1 ? im::Conv::group(id) : im::Conv::user(id), payload.toElement(), online);
    auto answered = [done = std::move(done)](const im::Answer<im::Message> &answer) {
        if (!answer)
            Debugger::needLog(("发送消息失败" + QString::number(answer.code) + answer.desc).toStdString());
        if (done)
            done(answer ? Sent{answer.data.timeMs, {}} : Sent{0, LiveComments::explain(answer)});
    };
    service.MsgSendMessage(message, {owner ? owner : &service, std::move(answered)});
}

void KAVUEntrance::sendSEIMsg(const QString &seiMsg) { VideoService::get().sendSEIMsg(seiMsg.toUtf8()); }

void KAVUEntrance::Camere_Switch(bool isON, bool frontCamera)
{
    auto &cloud = VideoService::get();
    isON ? cloud.startLocalPreview(frontCamera) : cloud.stopLocalPreview();
}

void KAVUEntrance::Microphone_Switch(bool isON)
{
    auto &cloud = VideoService::get();
    isON ? cloud.startLocalAudio() : cloud.stopLocalAudio();
}

bool KAVUEntrance::isMicrophoneOn() { return VideoService::get().isMicrophoneOn(); }

void KAVUEntrance::qieHuanCamere()
{
    auto &cloud = VideoService::get();
    cloud.switchCamera(!cloud.isFrontCamera());
}
