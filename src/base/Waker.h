#pragma once

namespace base {

/// Ends another thread's poll(): that thread polls fd() for reading and calls rest() when it woke.
class Waker {
public:
    Waker();
    ~Waker();
    Waker(const Waker &) = delete;
    Waker &operator=(const Waker &) = delete;
    int fd() const { return event; }
    void wake();
    void rest();

private:
    int event;
};

}
