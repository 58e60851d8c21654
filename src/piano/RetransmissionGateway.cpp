#include "piano/RetransmissionGateway.h"

#include "piano/FrameLink.h"
#include "piano/PianoGateway.h"
#include "piano/Piano_Live.h"

#include <algorithm>

namespace QK::Piano::Communication::Manager {

using namespace Models;
using namespace std::chrono_literals;
using Communication::Connect::SocketClient;
using Communication::Connect::startThread;

namespace {
constexpr int IdleLimit = 20000;

struct State {
    std::mutex lock;
    std::shared_ptr<FrameLink> link;
    base::TaskQueue events;
    base::TaskQueue figures;
};

State &state()
{
    static State *s = new State; // threads may outlive static data
    return *s;
}

std::shared_ptr<FrameLink> current()
{
    std::lock_guard guard(state().lock);
    return state().link;
}
}

void RetransmissionGateway::Connect(const std::string &ip, int port, const std::string &, const std::string &)
{
    auto &s = state();
    auto client = std::make_shared<SocketClient>(ip, port, IdleLimit);
    std::weak_ptr weak = client; // the client's own link holds the handlers

    FrameLink::Handlers handlers;
    auto tellsClose = std::make_shared<bool>(false);
    handlers.started = [&s, weak, tellsClose] {
        *tellsClose = HandleClose.hasSubscribers();
        startThread(s.events, [client = weak.lock()] { RetransmissionStart.raise(client); });
    };
    handlers.closed = [&s, tellsClose] {
        if (*tellsClose)
            startThread(s.events, [] { HandleClose.raise(); });
    };
    handlers.failed = [&s, tells = HandleException.hasSubscribers()](const std::system_error &error) {
        if (tells)
            startThread(s.events, [error] { HandleException.raise(error); });
    };
    handlers.chunk = [](const Bytes &bytes) { HandleRecMsg.raise(bytes); };
    handlers.frame = ServerHandle;
    handlers.sendDelayCheck = [&s](const Instruct &frame) {
        Bytes bytes = frame.InstructData();
        if (auto link = current())
            link->send(bytes);
        startThread(s.figures, [bytes = std::move(bytes)] { HandleSendMsg.raise(bytes); });
    };
    auto link = std::make_shared<FrameLink>(client, 5000ms, 10s, std::move(handlers));
    std::shared_ptr<FrameLink> old;
    {
        std::lock_guard guard(s.lock);
        old = std::exchange(s.link, link);
    }
    if (old)
        old->client->Close();
    link->start();
}

void RetransmissionGateway::DisConnect()
{
    if (auto link = current())
        link->client->Close();
}

bool RetransmissionGateway::IsConnected()
{
    auto link = current();
    return link && link->client->IsSocketConnected();
}

std::shared_ptr<SocketClient> RetransmissionGateway::RTSocketClient()
{
    auto link = current();
    return link ? link->client : nullptr;
}

void RetransmissionGateway::SendLiveKey(const Instruct &instruct_LiveKeys)
{
    if (auto link = current())
        link->send(instruct_LiveKeys.InstructData());
}

void RetransmissionGateway::DelayCheck(bool check)
{
    if (auto link = current())
        link->DelayCheck(check);
}

void RetransmissionGateway::DelayCheckReturn(uint16_t id)
{
    auto link = current();
    if (auto delay = link ? link->delays.answered(id) : std::nullopt)
        startThread(state().figures, [delay] { Show_Delay.raise(*delay); });
}

void RetransmissionGateway::ServerHandle(const Instruct &instruct)
{
    if (instruct.InstructType() == ConInstructEnum::DelayCheckOK) {
        std::vector<uint16_t> ids;
        if (Instruct_Ids::read(instruct, ids) && !ids.empty())
            DelayCheckReturn(ids[0]);
    } else if (instruct.InstructType() == ConInstructEnum::AcquisitionKey && PianoGateway::workMode == WorkModeEnum::LivePlay) {
        // Anybody may speak on a room's port: only frames of nothing but real keys reach the piano.
        std::vector<LiveKey> keys;
        if (!Instruct_LiveKeys::read(instruct, keys) || keys.empty()
            || std::ranges::any_of(keys, [](auto &key) { return key.KeyId() == 0; }))
            return;
        // What a slow or cut line has held up would sound all at once. A lost release would leave the key down.
        std::erase_if(keys, [](auto &key) { return key.Dynamics > 0 && key.KeyId() != PedalKey && Piano_Live::isLate(key); });
        if (keys.empty())
            return;
        PianoGateway::SendLiveKey(ConInstructEnum::LiveKey, keys);
        HandleRecLiveKeys.raise(keys);
    }
}

}
