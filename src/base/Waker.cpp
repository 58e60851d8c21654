#include "base/Waker.h"

#include <cerrno>
#include <cstdint>
#include <sys/eventfd.h>
#include <system_error>
#include <unistd.h>

namespace base {

Waker::Waker() : event(::eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC))
{
    if (event < 0)
        throw std::system_error(errno, std::generic_category(), "eventfd");
}

Waker::~Waker() { ::close(event); }

void Waker::wake()
{
    uint64_t one = 1;
    [[maybe_unused]] auto written = ::write(event, &one, sizeof one); // fails only when it is awake already
}

void Waker::rest()
{
    uint64_t count;
    [[maybe_unused]] auto taken = ::read(event, &count, sizeof count);
}

}
