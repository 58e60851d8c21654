#pragma once
// The string-keyed event bus.
#include "base/Event.h"
#include "base/Singleton.h"

#include <any>
#include <map>
#include <string>

/// Announces a named event with one value to whoever has subscribed to that name. Handlers run at once on
/// the dispatching thread; nothing is kept for later subscribers. Callable from every thread.
class event_manager : public Singleton<event_manager> {
public:
    using event_handler = std::function<void(const std::string &event_name, const std::any &udata)>;

    /// The handler stays until the returned handle ends.
    [[nodiscard]] base::Subscription add_listener(const std::string &event_name, event_handler h);
    void dispatch_event(const std::string &event_name, const std::any &udata);
    bool has_listener(const std::string &event_name) const;

private:
    friend class Singleton<event_manager>;
    event_manager() = default;
    using Handlers = base::Event<const std::string &, const std::any &>;
    mutable std::mutex lock;
    std::map<std::string, std::shared_ptr<Handlers>> dic;
};
