#include "older/link/OlderPianoLink.h"

#include "webapi/ToolWrite.h"

OlderPianoLink &OlderPianoLink::loaclGame()
{
    static OlderPianoLink link;
    return link;
}

static const base::Subscription textFiles =
    ToolWrite::SendBytes.subscribe([](const QString &data) { OlderPianoLink::loaclGame().sendString(data); });

void OlderPianoLink::receive(const QByteArray &keys, const QByteArray &commands)
{
    {
        QMutexLocker lock(&lockobj);
        exceptionDateString = (exceptionDateString + keys).right(MaxText);
        exceptionDateString1 = (exceptionDateString1 + commands).right(MaxText);
    }
    received.raise();
}

QByteArray OlderPianoLink::GetDateString()
{
    QMutexLocker lock(&lockobj);
    return std::exchange(exceptionDateString, {});
}

QByteArray OlderPianoLink::GetDateString1()
{
    QMutexLocker lock(&lockobj);
    return std::exchange(exceptionDateString1, {});
}

void OlderPianoLink::ClearData()
{
    QMutexLocker lock(&lockobj);
    exceptionDateString.clear();
    exceptionDateString1.clear();
}

void OlderPianoLink::SendBytes(const QByteArray &data)
{
    if (pianostate != 1)
        return;
    soketeByteSList.append({data, "TCP"});
    if (soketeByteSList.size() > MaxSent)
        soketeByteSList.removeFirst();
}

void OlderPianoLink::SendBytesfrist(const QByteArray &data)
{
    if (pianostate == 1 && soketeByteSList.size() < MaxSent)
        soketeByteSList.prepend({data, "TCP"});
}

void OlderPianoLink::sendPageByte(const QByteArray &data)
{
    LJpianoMeesgeList.resize(Pages);
    LJpianoMeesgeList[LJpianoMeesgeList_SaveNum] = {true, data};
    LJpianoMeesgeList_SaveNum = (LJpianoMeesgeList_SaveNum + 1) % Pages;
}

void OlderPianoLink::linkAccepted()
{
    isConnectIng = false;
    TCPClicktLinkTime = 0;
    pianostate = 1;
    isneedChangeTCPUI = true;
    NowPianoAttribute = oldPianoAttribute;
}

void OlderPianoLink::close()
{
    ClearData();
    soketeByteSList.clear();
    LJpianoMeesgeList.clear();
    LJpianoMeesgeList_SaveNum = pianostate = 0;
    CjONOFFIsSameWithYJ = isConnectIng = isneedChangeTCPUI = false;
}
