#pragma once
// Giving up work that runs on another thread.
#include <atomic>
#include <memory>

namespace base {

/// A shared flag: copies speak of the same work. Long calls (the web client's among them) look at
/// CancelToken::current() and give up when it is raised; cancelled work leaves no trace behind.
class CancelToken {
public:
    CancelToken() : flag(std::make_shared<std::atomic<bool>>(false)) {}
    void cancel() { *flag = true; }
    bool cancelled() const { return *flag; }

    /// The token of the work that this thread is doing; one that is never raised outside of any.
    static CancelToken current();

private:
    friend class CancelScope;
    std::shared_ptr<std::atomic<bool>> flag;
};

/// Makes a token the current one of this thread for as long as the scope lives.
class CancelScope {
public:
    explicit CancelScope(CancelToken token);
    ~CancelScope();
    CancelScope(const CancelScope &) = delete;
    CancelScope &operator=(const CancelScope &) = delete;

private:
    CancelToken token;
    const CancelToken *before;
};

}
