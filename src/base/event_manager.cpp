#include "base/event_manager.h"

base::Subscription event_manager::add_listener(const std::string &event_name, event_handler h)
{
    std::lock_guard guard(lock);
    std::erase_if(dic, [](auto &entry) { return !entry.second->hasSubscribers(); });
    auto &handlers = dic[event_name];
    if (!handlers)
        handlers = std::make_shared<Handlers>();
    return handlers->subscribe(std::move(h));
}

void event_manager::dispatch_event(const std::string &event_name, const std::any &udata)
{
    std::shared_ptr<Handlers> handlers;
    {
        std::lock_guard guard(lock);
        if (auto it = dic.find(event_name); it != dic.end())
            handlers = it->second;
    }
    if (handlers)
        handlers->raise(event_name, udata);
}

bool event_manager::has_listener(const std::string &event_name) const
{
    std::lock_guard guard(lock);
    auto it = dic.find(event_name);
    return it != dic.end() && it->second->hasSubscribers();
}
