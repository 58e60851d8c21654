#pragma once
// Typed multicast events whose subscriptions are handles.
#include <functional>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace base {

namespace detail {
struct SlotBase {
    std::recursive_mutex lock; // held while the handler runs
    bool alive = true;
};
}

/// One handler's place in an event. It ends when the handle is reset or destroyed, and takes away
/// that handler only. When reset() returns, the handler is not running on any other thread and will
/// not run again: don't reset while holding a lock that the handler takes.
class Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::shared_ptr<detail::SlotBase> slot) : slot(std::move(slot)) {}
    Subscription(Subscription &&) noexcept = default;
    Subscription &operator=(Subscription &&other) noexcept
    {
        if (this != &other) {
            reset();
            slot = std::move(other.slot);
        }
        return *this;
    }
    ~Subscription() { reset(); }

    void reset()
    {
        if (auto s = std::exchange(slot, nullptr)) {
            std::lock_guard guard(s->lock);
            s->alive = false;
        }
    }
    explicit operator bool() const { return slot != nullptr; }

private:
    std::shared_ptr<detail::SlotBase> slot;
};

/// Handlers are called on the raising thread, in the order of their subscription. One handler never
/// runs on two threads at once. An exception of a handler reaches whoever raised the event.
template <class... Args> class Event {
public:
    using Handler = std::function<void(Args...)>;

    [[nodiscard]] Subscription subscribe(Handler handler)
    {
        auto slot = std::make_shared<Slot>();
        slot->handler = std::move(handler);
        std::lock_guard guard(lock);
        sweep();
        places.push_back(slot);
        return Subscription(slot);
    }

    void raise(Args... args) const
    {
        raiseThrough([](auto handler) { handler(); }, args...);
    }
    /// Hands each handler's call to `make`, which may for instance catch its exception so that the later ones still run.
    template <class Make> void raiseThrough(Make make, Args... args) const
    {
        std::vector<std::shared_ptr<Slot>> now;
        {
            std::lock_guard guard(lock);
            now = places;
        }
        for (auto &slot : now) {
            std::lock_guard guard(slot->lock);
            if (slot->alive)
                make([&] { slot->handler(args...); });
        }
    }
    void operator()(Args... args) const { raise(args...); }

    bool hasSubscribers() const
    {
        std::lock_guard guard(lock);
        sweep();
        return !places.empty();
    }

    /// Takes every handler away. Handles that are ended later do nothing.
    void clear()
    {
        std::vector<std::shared_ptr<Slot>> gone;
        {
            std::lock_guard guard(lock);
            gone.swap(places);
        }
        for (auto &slot : gone) {
            std::lock_guard guard(slot->lock);
            slot->alive = false;
        }
    }

private:
    struct Slot : detail::SlotBase {
        Handler handler;
    };
    // Ended places are dropped when somebody else comes or asks; a slot whose handler runs just now stays.
    void sweep() const
    {
        std::erase_if(places, [](const std::shared_ptr<Slot> &slot) {
            std::unique_lock guard(slot->lock, std::try_to_lock);
            return guard.owns_lock() && !slot->alive;
        });
    }
    mutable std::mutex lock;
    mutable std::vector<std::shared_ptr<Slot>> places;
};

}
