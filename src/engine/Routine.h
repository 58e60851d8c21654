#pragma once
// Things that run across frames: C++20 coroutines that a script starts and that end with it.
//
//     Routine countdown() { for (int n = 3; n > 0; --n) { show(n); co_await seconds(1); } }
//     ... startRoutine(countdown());
//
// GCC 12 miscompiles temporaries inside a co_await expression: to wait for another routine write
// `Routine r = other(x); co_await r;`, and take parameters by value. A lambda that captures can't be a routine: its
// captures are gone after the first co_await. Make it a member function.
#include <algorithm>
#include <coroutine>
#include <iterator>
#include <utility>
#include <vector>

struct NextFrame {};
struct Seconds {
    double s;
};

inline NextFrame nextFrame() { return {}; }
inline Seconds seconds(double s) { return {s}; }

class RoutineClock;

struct [[nodiscard]] Routine {
    struct promise_type;
    using Frame = std::coroutine_handle<promise_type>;
    /// Names a routine that was started, also after it has ended.
    struct Handle {
        unsigned long id = 0;
        explicit operator bool() const { return id != 0; }
    };
    struct promise_type {
        RoutineClock *clock = nullptr;
        Frame parent, root;   // who waits for this one; the one that was started
        unsigned long id = 0; // of the root, as is stopped
        bool stopped = false;
        Routine get_return_object() { return Routine(Frame::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        struct Final {
            bool await_ready() noexcept { return false; }
            std::coroutine_handle<> await_suspend(Frame h) noexcept
            {
                auto &p = h.promise();
                if (p.parent && !p.root.promise().stopped)
                    return p.parent;
                return std::noop_coroutine();
            }
            void await_resume() noexcept {}
        };
        Final final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception(); // logs it and stops the routine that was started
        struct Wait {
            double at;
            bool await_ready() { return false; }
            inline void await_suspend(Frame h);
            void await_resume() {}
        };
        struct Child {
            Frame c;
            bool await_ready() { return c.done(); }
            Frame await_suspend(Frame h)
            {
                auto &p = c.promise();
                p.clock = h.promise().clock;
                p.root = h.promise().root;
                p.parent = h;
                return c;
            }
            void await_resume() {}
        };
        Wait await_transform(NextFrame) { return {-1}; }
        inline Wait await_transform(Seconds s);
        Child await_transform(Routine &r) { return {r.h}; }
        Child await_transform(Routine &&) = delete; // see above
    };
    explicit Routine(Frame h) : h(h) {}
    Routine(Routine &&o) noexcept : h(std::exchange(o.h, {})) {}
    Routine &operator=(Routine &&o) noexcept
    {
        std::swap(h, o.h);
        return *this;
    }
    ~Routine()
    {
        if (h)
            h.destroy();
    }
    Frame h;
};

/// Runs the routines of one owner.
class RoutineClock {
public:
    double now = 0;
    /// Runs to its first co_await at once.
    Routine::Handle start(Routine r)
    {
        auto h = r.h;
        h.promise().clock = this;
        h.promise().root = h;
        const Routine::Handle handle{h.promise().id = ++m_lastId};
        m_roots.push_back(std::move(r));
        resume(h);
        return handle;
    }
    /// From inside a routine it ends at its next co_await. One that has ended is left in peace.
    void stop(Routine::Handle handle)
    {
        for (auto &r : m_roots)
            if (r.h.promise().id == handle.id)
                r.h.promise().stopped = true;
        drop();
    }
    void stopAll()
    {
        for (auto &r : m_roots)
            r.h.promise().stopped = true;
        drop();
    }
    void tick(double dt)
    {
        now += dt;
        if (m_waits.empty())
            return;
        for (auto &w : std::exchange(m_waits, {}))
            (w.at <= now + 1e-9 ? m_due : m_waits).push_back(w);
        std::stable_sort(m_due.begin(), m_due.end(), [](auto &a, auto &b) { return a.at < b.at; });
        while (!m_due.empty()) {
            auto h = m_due.front().h;
            m_due.erase(m_due.begin());
            resume(h);
        }
    }
    bool idle() const { return m_roots.empty(); }
    ~RoutineClock() { stopAll(); }

private:
    friend Routine::promise_type;
    struct Waiting {
        Routine::Frame h;
        double at;
    };
    void drop()
    {
        auto gone = [](auto &w) { return w.h.promise().root.promise().stopped; };
        std::erase_if(m_waits, gone);
        std::erase_if(m_due, gone);
        reap();
    }
    void resume(Routine::Frame h)
    {
        ++m_depth;
        h.resume();
        --m_depth;
        drop();
    }
    void reap() // frames die only while none runs
    {
        if (m_depth)
            return;
        auto m = std::partition(m_roots.begin(), m_roots.end(), [](auto &r) { return !r.h.done() && !r.h.promise().stopped; });
        std::vector<Routine> dead(std::make_move_iterator(m), std::make_move_iterator(m_roots.end()));
        m_roots.erase(m, m_roots.end());
    }
    std::vector<Routine> m_roots;
    std::vector<Waiting> m_waits, m_due;
    unsigned long m_lastId = 0;
    int m_depth = 0;
};

inline auto Routine::promise_type::await_transform(Seconds s) -> Wait { return {clock->now + s.s}; }
inline void Routine::promise_type::Wait::await_suspend(Frame h)
{
    if (!h.promise().root.promise().stopped)
        h.promise().clock->m_waits.push_back({h, at});
}
