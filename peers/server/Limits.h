#pragma once
// What keeps a few callers from taking everything from the others.
#include <QScopeGuard>
#include <QString>

#include <chrono>
#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>

namespace server {

/// A lock that lets in a few threads for each caller, strictly in the order in which they come: with a std::mutex, whoever asks
/// often takes the turns of those who wait.
class Gate {
public:
    explicit Gate(size_t places) : m_places(places) {}

    void lock(qint64 caller = 0)
    {
        std::unique_lock guard(m_lock);
        Line &line = m_lines[caller];
        if (line.inside < m_places) {
            ++line.inside;
            return;
        }
        Waiting self;
        line.waiting.push_back(&self);
        self.changed.wait(guard, [&] { return self.isCalled; });
    }
    void unlock(qint64 caller = 0)
    {
        const std::lock_guard guard(m_lock);
        Line &line = m_lines[caller];
        if (!line.waiting.empty()) { // the next one takes this place
            line.waiting.front()->isCalled = true;
            line.waiting.front()->changed.notify_one();
            line.waiting.pop_front();
        } else if (--line.inside == 0) {
            m_lines.erase(caller);
        }
    }
    template <class Work> auto pass(qint64 caller, Work work)
    {
        lock(caller);
        const auto leave = qScopeGuard([&] { unlock(caller); });
        return work();
    }

private:
    struct Waiting {
        bool isCalled = false;
        std::condition_variable changed;
    };
    struct Line {
        size_t inside = 0;
        std::deque<Waiting *> waiting;
    };
    const size_t m_places;
    std::mutex m_lock;
    std::map<qint64, Line> m_lines;
};

/// Values by a text, each of which is new again once the time in its `until` is over.
template <class Value> class Passing {
public:
    Value &operator[](const QString &key)
    {
        const auto now = std::chrono::steady_clock::now();
        if (m_values.size() >= m_sweepSize) { // at each call it would make a flood of keys ever slower
            std::erase_if(m_values, [&](const auto &entry) { return entry.second.until < now; });
            m_sweepSize = 2 * m_values.size() + 1000;
        }
        Value &value = m_values[key];
        if (value.until < now)
            value = {};
        return value;
    }

private:
    std::map<QString, Value> m_values;
    size_t m_sweepSize = 1000;
};

/// How often something may be done to an account or a telephone number. Each caller is counted alone, so that no stranger
/// uses up what the owner needs; all together may do it ten times as often. A count ends when nothing has been added to it for
/// a while.
class Allowance {
public:
    Allowance(int most, std::chrono::minutes memory) : m_most(most), m_memory(memory) {}

    bool isUsedUp(const QString &key, const QString &caller)
    {
        return m_counts[by(key, caller)].count >= m_most || m_counts[by(key, {})].count >= 10 * m_most;
    }
    void use(const QString &key, const QString &caller)
    {
        for (const QString &who : {caller, QString()}) {
            Count &counted = m_counts[by(key, who)];
            ++counted.count;
            counted.until = std::chrono::steady_clock::now() + m_memory;
        }
    }
    void renew(const QString &key, const QString &caller)
    {
        for (const QString &who : {caller, QString()})
            m_counts[by(key, who)] = {};
    }

private:
    struct Count {
        int count = 0;
        std::chrono::steady_clock::time_point until;
    };
    static QString by(const QString &key, const QString &caller) { return key + u' ' + caller; }

    const int m_most;
    const std::chrono::minutes m_memory;
    Passing<Count> m_counts;
};

}
