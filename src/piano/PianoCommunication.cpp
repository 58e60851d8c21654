#include "piano/PianoCommunication.h"

namespace QK::Piano::Communication::Manager {

using Connect::SocketClient;
using namespace Models;

bool PianoCommunication::Connect()
{
    std::unique_lock guard(lock);
    if (socketClient && socketClient->IsSocketConnected())
        return true;
    const auto old = std::exchange(socketClient, std::make_shared<SocketClient>(piano.IP(), piano.Port()));
    const auto client = socketClient;
    guard.unlock();
    if (old)
        old->Close();

    // The link may go while its client still ends.
    auto whileItLives = [link = weak_from_this()](auto call) {
        if (auto self = link.lock())
            call(*self);
    };
    client->HandleClientStarted = [whileItLives](SocketClient &) {
        whileItLives([](PianoCommunication &self) {
            std::unique_lock guard(self.lock);
            self.piano.WorkMode = WorkModeEnum::Connected;
            guard.unlock();
            if (self.HandlePianoStarted)
                self.HandlePianoStarted(self);
        });
    };
    client->HandleRecMsg = [whileItLives](ByteView bytes, SocketClient &) {
        whileItLives([bytes](PianoCommunication &self) {
            if (self.HandleRecMsg)
                self.HandleRecMsg(bytes, self);
        });
    };
    client->HandleClientClose = [whileItLives](SocketClient &) {
        whileItLives([](PianoCommunication &self) {
            if (self.HandlePianoClose)
                self.HandlePianoClose(self);
        });
    };
    client->HandleException = [whileItLives](const std::system_error &error) {
        whileItLives([&error](PianoCommunication &self) {
            if (self.HandleException)
                self.HandleException(error);
        });
    };
    client->StartClient();
    return client->IsSocketConnected();
}

void PianoCommunication::DisConnect()
{
    std::unique_lock guard(lock);
    const auto client = socketClient;
    guard.unlock();
    if (client)
        client->Close();
}

bool PianoCommunication::IsConnected() const
{
    std::lock_guard guard(lock);
    return socketClient && socketClient->IsSocketConnected();
}

QKPiano PianoCommunication::CPiano() const
{
    std::lock_guard guard(lock);
    return piano;
}

}
