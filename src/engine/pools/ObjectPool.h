#pragma once
#include "base/Debugger.h"

#include <deque>
#include <functional>
#include <sstream>
#include <unordered_map>

namespace Pools {

template <class T> struct ObjectPoolContainer {
    T Item;
    bool Used = false;
    void Consume() { Used = true; }
    void Release() { Used = false; }
};

/// Hands out things that were given back, the longest waiting first, before it makes new ones. T is a handle, such as
/// a pointer: the pool doesn't own what it stands for.
template <class T> class ObjectPool {
public:
    using Container = ObjectPoolContainer<T>;
    std::string PoolName;

    explicit ObjectPool(std::function<T()> returnT) : m_make(std::move(returnT)) {}

    const Container &CreateContainer() { return m_free.emplace_back(Container{m_make()}); }
    void CreateSpecifiedContainer(int initSize)
    {
        for (int i = 0; i < initSize; ++i)
            CreateContainer();
    }
    T Get()
    {
        if (m_free.empty())
            CreateContainer();
        Container container = std::move(m_free.front());
        m_free.pop_front();
        container.Consume();
        m_used.emplace(container.Item, container);
        return container.Item;
    }
    void Release(const T &item)
    {
        if (auto entry = m_used.extract(item)) {
            entry.mapped().Release();
            m_free.push_back(std::move(entry.mapped()));
        } else {
            Debugger::LogWarning((std::ostringstream() << "这池子中不存在包含 " << item << "的容器！").str());
        }
    }
    /// The thing has ended, in use or not.
    void forget(const T &item)
    {
        m_used.erase(item);
        std::erase_if(m_free, [&](const Container &container) { return container.Item == item; });
    }

    const std::deque<Container> &UnUseList() const { return m_free; }
    const std::unordered_map<T, Container> &UserDict() const { return m_used; }

private:
    std::function<T()> m_make;
    std::deque<Container> m_free;
    std::unordered_map<T, Container> m_used;
};

} // namespace Pools
