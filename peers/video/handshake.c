// Preloaded into Janus, for the handshakes of its connections.
#define _GNU_SOURCE
#include <dlfcn.h>
#include <string.h>

typedef struct ssl_st SSL;
typedef struct ssl_ctx_st SSL_CTX;
struct lws;

static unsigned nextPatienceUs(SSL *connection, unsigned lastUs)
{
    (void)connection;
    return lastUs ? 2 * lastUs : 200000;
}

// It misses a lost packet only after a second. Its own setting for this (dtls_timeout) needs another TLS library than Debian's.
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

// It can let people in to its WebSocket by their IP address alone (ws_acl). In place of that it gets the path that they ask for.
const char *lws_get_peer_simple(struct lws *line, char *name, size_t size)
{
    const int path = 0; // WSI_TOKEN_GET_URI
    int (*copy)(struct lws *, char *, int, int) = dlsym(RTLD_NEXT, "lws_hdr_copy");
    copy(line, name, (int)size, path);
    name[strspn(name, "/0123456789abcdef")] = 0; // it goes into the log
    return name;
}
