// Preloaded into a Janus that is to serve this machine only.
#define _GNU_SOURCE
#include <dlfcn.h>
#include <errno.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>

// Janus skips loopback interfaces whatever it is told: here they look like any other.
int getifaddrs(struct ifaddrs **list)
{
    int (*real)(struct ifaddrs **) = dlsym(RTLD_NEXT, "getifaddrs");
    const int result = real(list);
    for (struct ifaddrs *entry = result == 0 ? *list : 0; entry; entry = entry->ifa_next)
        entry->ifa_flags &= ~IFF_LOOPBACK;
    return result;
}

// Run as root, its library for data channels would listen on every address with raw sockets that nothing uses.
int socket(int domain, int type, int protocol)
{
    int (*real)(int, int, int) = dlsym(RTLD_NEXT, "socket");
    if (protocol != IPPROTO_SCTP)
        return real(domain, type, protocol);
    errno = EPERM;
    return -1;
}
