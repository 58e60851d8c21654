#include "device/soketeClick.h"

#include "device/QKPianoList.h"
#include "device/communicationManger.h"
#include "piano/PianoGateway.h"
#include "shell/EditorPages.h"

using QK::Piano::Communication::Manager::PianoGateway;

void soketeClick::click()
{
    auto *manager = communicationManger::instance;
    if (!manager)
        return;
    if (PianoGateway::IsConnected()) {
        auto connected = PianoGateway::CPiano();
        if (connected && connected->Mac() != localQKPiano.Mac())
            return EditorPages::OnProtmptPageShow("请先断开已连接的钢琴");
        if (!connected)
            EditorPages::OnProtmptPageShow("程序异常，请重试");
        return manager->disconnectPiano();
    }
    if (communicationManger::gangqing)
        return EditorPages::OnProtmptPageShow("钢琴正在链接中，请稍后");
    manager->connectPiano(localQKPiano);
}

void soketeClick::OnInputValueChangedzhuche(const QString &text) { QKPianoList::get().setNickname(localQKPiano, text); }
