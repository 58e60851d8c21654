#include "device/PianoHandle.h"

#include "base/Guarded.h"
#include "piano/PianoGateway.h"
#include "piano/Piano_Acquisition.h"
#include "piano/Piano_Config.h"
#include "piano/Piano_DirectPlay.h"
#include "piano/Piano_Live.h"
#include "piano/Piano_Play.h"

#include <QTimer>

using QK::Piano::Communication::Manager::Piano_Acquisition;
using QK::Piano::Communication::Manager::Piano_Config;
using QK::Piano::Communication::Manager::Piano_DirectPlay;
using QK::Piano::Communication::Manager::Piano_Live;
using QK::Piano::Communication::Manager::Piano_Play;
using QK::Piano::Communication::Manager::PianoGateway;

/// The handles that hold the piano: one, or several that listen.
class PianoOwners : public QObject {
public:
    using WorkMode = PianoHandle::WorkMode;
    using Loss = PianoHandle::Loss;

    static PianoOwners &get()
    {
        static auto *owners = new PianoOwners; // the link's threads may outlive static data
        return *owners;
    }

    void join(PianoHandle *handle)
    {
        checkLink();
        const bool listensIn = !m_holders.empty() && m_mode == WorkMode::Acquisition && handle->m_mode == m_mode;
        if (!listensIn) {
            loseAll(Loss::Taken);
            begin(handle->m_mode);
        }
        handle->m_held = true;
        m_holders.push_back(handle);
        tellSoon();
    }

    void leave(PianoHandle *handle)
    {
        std::erase_if(m_losers, [&](auto &loser) { return loser.first == handle; });
        if (std::erase(m_holders, handle) && m_holders.empty())
            stop();
    }

    void end() { loseAll(Loss::Disconnected); }

    bool mayListen() const { return m_holders.empty() || m_mode == WorkMode::Acquisition; }
    bool areSeveral() const { return m_holders.size() > 1; }

private:
    static constexpr int PatienceMs = 2500; // for each of two requests

    PianoOwners()
    {
        m_events[0] = Piano_Config::ModenChoiceOK.subscribe([this](WorkMode) { post([this] { onConfirmed(); }); });
        m_events[1] = Piano_Acquisition::AcquisitionStartOK.subscribe([this] { post([this] { onReporting(); }); });
        m_events[2] = PianoGateway::HandlePianoClose.subscribe([this](auto &) { post([this] { checkLink(); }); });
        m_watch.setInterval(100); // a link that began before anybody listened raises no event
        connect(&m_watch, &QTimer::timeout, this, [this] {
            checkLink();
            onConfirmed(); // a mode can be settled without a last answer
        });
        m_patience.setSingleShot(true);
        connect(&m_patience, &QTimer::timeout, this, &PianoOwners::onOverdue);
    }

    void post(std::function<void()> call) { QMetaObject::invokeMethod(this, std::move(call), Qt::QueuedConnection); }

    void begin(WorkMode mode)
    {
        m_mode = mode;
        m_connection = PianoGateway::Connection();
        m_stage = Asking;
        m_isAskedAgain = false;
        m_patience.start(PatienceMs);
        m_watch.start();
        switch (mode) {
        case WorkMode::AutoPlay: return Piano_Play::Init();
        case WorkMode::Acquisition: return Piano_Acquisition::Init();
        case WorkMode::LivePlay: return Piano_Live::Init();
        case WorkMode::DirectPlay: return Piano_DirectPlay::Init();
        default: PianoGateway::PlayMode(mode);
        }
    }

    // The modes that play are left at once, and first with every key up: choosing a mode doesn't let go of them.
    void stop()
    {
        m_stage = Free;
        m_patience.stop();
        m_watch.stop();
        if (PianoGateway::Connection() != m_connection)
            return;
        switch (m_mode) {
        case WorkMode::AutoPlay: Piano_Play::PlayStop(); return Piano_Play::QuitAutoPlay();
        case WorkMode::Acquisition: Piano_Acquisition::Stop(); return Piano_Acquisition::QuitAcquisition();
        case WorkMode::LivePlay: Piano_Live::Stop(); return Piano_Live::QuitLive();
        case WorkMode::DirectPlay: Piano_DirectPlay::LetGo(); return Piano_DirectPlay::Quit();
        default: PianoGateway::PlayMode(WorkMode::Connected);
        }
    }

    void onConfirmed()
    {
        if (m_stage != Asking || !PianoGateway::ModeSettled() || PianoGateway::workMode != m_mode)
            return;
        switch (m_mode) {
        case WorkMode::Acquisition: m_stage = Starting; return Piano_Acquisition::Start();
        // It keeps what it was sent before until it is told to forget it.
        case WorkMode::AutoPlay: Piano_Play::PlayClear(); break;
        case WorkMode::LivePlay: Piano_Live::Clear(); break;
        default: break;
        }
        becomeReady();
    }

    // A request or its answer can get lost, so the piano is asked twice.
    void onOverdue()
    {
        if (std::exchange(m_isAskedAgain, true))
            return loseAll(Loss::NoAnswer);
        m_patience.start(PatienceMs);
        if (m_stage == Starting)
            Piano_Acquisition::Start();
        else
            PianoGateway::PlayMode(m_mode);
    }

    void onReporting()
    {
        if (m_stage == Starting)
            becomeReady();
    }

    void becomeReady()
    {
        m_stage = Ready;
        m_patience.stop();
        tell();
    }

    void checkLink()
    {
        if (!m_holders.empty() && PianoGateway::Connection() != m_connection)
            loseAll(Loss::Disconnected);
    }

    void loseAll(Loss why)
    {
        if (m_holders.empty())
            return;
        for (auto *handle : std::exchange(m_holders, {})) {
            handle->m_held = handle->m_ready = false;
            m_losers.emplace_back(handle, why);
        }
        stop();
        tellSoon();
    }

    void tellSoon()
    {
        post([this] { tell(); });
    }

    // One by one, since each call may end or renew any handle.
    void tell()
    {
        while (!m_losers.empty()) {
            const auto [handle, why] = m_losers.front();
            m_losers.erase(m_losers.begin());
            if (auto lost = handle->m_whenLost)
                guarded("piano lost", [&, why = why] { lost(why); });
        }
        while (m_stage == Ready) {
            const auto waiting = std::ranges::find(m_holders, false, &PianoHandle::m_ready);
            if (waiting == m_holders.end())
                return;
            (*waiting)->m_ready = true;
            if (auto ready = (*waiting)->m_whenReady)
                guarded("piano ready", ready);
        }
    }

    enum { Free, Asking, Starting, Ready } m_stage = Free;
    bool m_isAskedAgain = false;
    WorkMode m_mode = WorkMode::Connected;
    unsigned m_connection = 0;
    std::vector<PianoHandle *> m_holders;
    std::vector<std::pair<PianoHandle *, Loss>> m_losers; // yet to be told
    base::Subscription m_events[3];
    QTimer m_watch, m_patience;
};

bool PianoHandle::isConnected() { return PianoGateway::IsConnected() && PianoGateway::workMode != WorkMode::WaitConnect; }

bool PianoHandle::mayListen() { return isConnected() && PianoOwners::get().mayListen(); }

void PianoHandle::endAll() { PianoOwners::get().end(); }

bool PianoHandle::isShared() const { return m_held && PianoOwners::get().areSeveral(); }

bool PianoHandle::request(WorkMode mode, std::function<void()> ready, std::function<void(Loss)> lost)
{
    release();
    if (!isConnected())
        return false;
    m_mode = mode;
    m_whenReady = std::move(ready);
    m_whenLost = std::move(lost);
    m_asked = true;
    PianoOwners::get().join(this);
    return true;
}

void PianoHandle::release()
{
    m_held = m_ready = false;
    if (std::exchange(m_asked, false))
        PianoOwners::get().leave(this);
}
