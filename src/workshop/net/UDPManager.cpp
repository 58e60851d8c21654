#include "workshop/net/UDPManager.h"

#include "base/Debugger.h"
#include "engine/Pages.h"
#include "piano/ScanPiano.h"
#include "shell/EditorPages.h"
#include "workshop/net/Datagrams.h"
#include "workshop/net/StagePing.h"

#include <QUdpSocket>

static const PageEntry netPage{"NetController", "Workshop/NetPage"};

int UDPManager::Portnumber() { return QK::Piano::Communication::Manager::ScanPiano::Port; }

void UDPManager::ThreadRecvive()
{
    m_listening = m_listening || listenBesideTheSearch(this, [this](const QByteArray &datagram) {
                      receiveData = hexOf(datagram);
                      sendData = QString::fromUtf8(datagram);
                      Debugger::Log(receiveData.toStdString());
                      emit received();
                  });
    emit received();
}

bool UDPManager::UDPSendMessage(const QString &remoteIP, int remotePort, const QByteArray &sendbytes)
{
    QUdpSocket socket;
    const QHostAddress remote(remoteIP); // Qt would send to this device where there is none
    return !remote.isNull() && socket.writeDatagram(sendbytes, remote, quint16(remotePort)) >= 0;
}

void NetController::ReceiveUDPMessage(const QString &receiveData, const QString &sendData)
{
    Debugger::Log(receiveData.toStdString());
    Debugger::Log(sendData.toStdString());
}

void NetController::send(const QString &address, const QString &text)
{
    if (!UDPManager::UDPSendMessage(address, UDPManager::Portnumber(), text.toUtf8()))
        EditorPages::IntentShow("没有发送，请检查地址", 2);
}

void NetController::measure(const QString &address)
{
    setPing("…");
    const bool begun = StagePing::CreatePing(address, [page = QPointer(this)](int ms) {
        if (page)
            page->setPing(ms < 0 ? "没有回应" : QString::number(ms) + " 毫秒");
    });
    if (!begun)
        setPing("上一次还没有结束");
}

void NetController::setPing(const QString &text)
{
    m_ping = text;
    emit pingChanged();
}
