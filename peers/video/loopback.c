// Preloaded into Janus, which skips loopback interfaces whatever it is told: here they look like any other.
#define _GNU_SOURCE
#include <dlfcn.h>
#include <ifaddrs.h>
#include <net/if.h>

int getifaddrs(struct ifaddrs **list)
{
    int (*real)(struct ifaddrs **) = dlsym(RTLD_NEXT, "getifaddrs");
    const int result = real(list);
    for (struct ifaddrs *entry = result == 0 ? *list : 0; entry; entry = entry->ifa_next)
        entry->ifa_flags &= ~IFF_LOOPBACK;
    return result;
}
