#include "live/sharing/SharingLamps.h"

#include "live/session/Video_KAVUUI.h"
#include "live/sharing/PianoSharing.h"
#include "piano/RetransmissionGateway.h"

namespace {
using Lamp = std::pair<QString, SharingLamps::Level>;

Lamp PianoStateShow_Change(const PianoSharing *sharing)
{
    if (!sharing || !PianoHandle::isConnected())
        return {"钢琴未连接", SharingLamps::Down};
    switch (sharing->piaonState()) {
    case PianoSharing::PiaonState::NotStarted: return {"钢琴正在初始化", SharingLamps::Down};
    case PianoSharing::PiaonState::ModeConfirmed: return {"钢琴准备中", SharingLamps::Waiting};
    case PianoSharing::PiaonState::Started: return {"钢琴准备完成", SharingLamps::Up};
    default: return {"钢琴延迟" + QString::number(sharing->pianoDelayMs()), SharingLamps::Up};
    }
}

Lamp Sever_Show_Delay(const PianoSharing *sharing)
{
    if (!sharing || !QK::Piano::Communication::Manager::RetransmissionGateway::IsConnected())
        return {"服务器未连接", SharingLamps::Down};
    return {"服务器延时" + QString::number(sharing->serverDelayMs()), SharingLamps::Up};
}

PianoSharing *presentSharing() { return Video_KAVUUI::instance ? Video_KAVUUI::instance->sharing() : nullptr; }
}

SharingLamps::SharingLamps(QObject *parent) : QObject(parent)
{
    if (auto *sharing = presentSharing())
        connect(sharing, &PianoSharing::statusChanged, this, &SharingLamps::refresh);
    refresh();
}

void SharingLamps::refresh()
{
    std::tie(m_pianoText, m_pianoLevel) = PianoStateShow_Change(presentSharing());
    std::tie(m_relayText, m_relayLevel) = Sever_Show_Delay(presentSharing());
    emit changed();
}
