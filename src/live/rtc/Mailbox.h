#pragma once
#include <QObject>

#include <functional>
#include <memory>
#include <mutex>

namespace rtc {

/// Brings calls from other threads to the thread that made it, for as long as it lives.
class Mailbox {
    struct Shared {
        std::mutex lock;
        QObject *receiver;
    };

public:
    /// May be copied, and may outlive the mailbox.
    class Address {
    public:
        void post(std::function<void()> call) const
        {
            std::lock_guard guard(m_shared->lock);
            if (m_shared->receiver)
                QMetaObject::invokeMethod(m_shared->receiver, std::move(call), Qt::QueuedConnection);
        }

    private:
        friend class Mailbox;
        std::shared_ptr<Shared> m_shared = std::make_shared<Shared>();
    };

    Mailbox() { m_address.m_shared->receiver = &m_receiver; }
    ~Mailbox()
    {
        std::lock_guard guard(m_address.m_shared->lock);
        m_address.m_shared->receiver = nullptr;
    }
    Address address() const { return m_address; }

private:
    QObject m_receiver;
    Address m_address;
};

}
