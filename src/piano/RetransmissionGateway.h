#pragma once
// The link to the relay of a live class, which carries keys from the teacher's piano to the pupils' pianos.
#include "base/Event.h"
#include "piano/SocketClient.h"

namespace QK::Piano::Communication::Manager {

/// The relay speaks the piano's frames and knows no log-in: each room has a port of its own. Subscribe before
/// Connect(): a link raises HandleException and HandleClose only if somebody listened when it connected.
class RetransmissionGateway {
public:
    // In order, on pool threads.
    static inline base::Event<const std::shared_ptr<Connect::SocketClient> &> RetransmissionStart;
    static inline base::Event<> HandleClose;
    static inline base::Event<const std::system_error &> HandleException;
    static inline base::Event<int> Show_Delay;                      ///< round trip in ms
    static inline base::Event<const Models::Bytes &> HandleSendMsg; ///< delay checks only
    // On the receive thread.
    static inline base::Event<const Models::Bytes &> HandleRecMsg;
    /// Keys that have just been passed on to the piano here.
    static inline base::Event<const std::vector<Models::LiveKey> &> HandleRecLiveKeys;

    /// Closes the link there is and opens a new one; returns at once. The last two are not used. An address that
    /// is none throws std::invalid_argument.
    static void Connect(const std::string &ip, int port, const std::string &telphone = {}, const std::string &password = {});
    static void DisConnect();
    static bool IsConnected();
    static std::shared_ptr<Connect::SocketClient> RTSocketClient();

    /// Passes a frame of played keys to the relay as it is; does nothing while unconnected.
    static void SendLiveKey(const Models::Instruct &instruct_LiveKeys);
    /// One check in 5 s. While on, a link that has been silent for 20 s is dropped.
    static void DelayCheck(bool check);
    static void DelayCheckReturn(uint16_t id);
    /// A frame from the relay. Played keys go to the piano while it is in live play, but for strikes that are late.
    static void ServerHandle(const Models::Instruct &instruct);
};

}
