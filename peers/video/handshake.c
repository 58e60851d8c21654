// Preloaded into Janus, which misses a lost packet of a connection's handshake only after a second. Its own setting for this
// (dtls_timeout) needs another TLS library than Debian's.
#define _GNU_SOURCE
#include <dlfcn.h>

typedef struct ssl_st SSL;
typedef struct ssl_ctx_st SSL_CTX;

static unsigned nextPatienceUs(SSL *connection, unsigned lastUs)
{
    (void)connection;
    return lastUs ? 2 * lastUs : 200000;
}

SSL *SSL_new(SSL_CTX *context)
{
    SSL *(*real)(SSL_CTX *) = dlsym(RTLD_NEXT, "SSL_new");
    int (*isDatagram)(const SSL *) = dlsym(RTLD_NEXT, "SSL_is_dtls");
    void (*setTimer)(SSL *, unsigned (*)(SSL *, unsigned)) = dlsym(RTLD_NEXT, "DTLS_set_timer_cb");
    SSL *connection = real(context);
    if (connection && isDatagram(connection))
        setTimer(connection, nextPatienceUs);
    return connection;
}
