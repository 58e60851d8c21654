#include "account/DesktopKey.h"

#include "base/Debugger.h"
#include "base/Pool.h"

#include <cstdlib>
#include <memory>
#include <unistd.h>

// GLib has members of this name; Qt, which may come first in a joint build, a macro.
#pragma push_macro("signals")
#undef signals
#include <libsecret/secret.h>
#pragma pop_macro("signals")

namespace {
template <class T> auto heldObject(T *object) { return std::unique_ptr<T, void (*)(void *)>(object, g_object_unref); }

struct KeySearch {
    const SecretSchema schema{"qinfang.key", SECRET_SCHEMA_NONE, {{"app", SECRET_SCHEMA_ATTRIBUTE_STRING}}};
    std::shared_ptr<GCancellable> limit{g_cancellable_new(), g_object_unref};
    GError *error = nullptr;

    KeySearch()
    {
        base::runTaskLater(2000, [limit = limit] { g_cancellable_cancel(limit.get()); });
    }
    ~KeySearch()
    {
        if (error)
            Debugger::Log(std::string("key store: ") + error->message);
        g_clear_error(&error);
    }

    std::optional<std::string> find(SecretService *service)
    {
        auto wanted = std::unique_ptr<GHashTable, void (*)(GHashTable *)>(
            secret_attributes_build(&schema, "app", "qinfang", nullptr), g_hash_table_unref);
        GList *items =
            secret_service_search_sync(service, &schema, wanted.get(), SECRET_SEARCH_LOAD_SECRETS, limit.get(), &error);
        std::optional<std::string> key;
        if (items)
            if (SecretValue *value = secret_item_get_secret(SECRET_ITEM(items->data))) { // none while locked
                key = secret_value_get_text(value) ? secret_value_get_text(value) : "";
                secret_value_unref(value);
            }
        g_list_free_full(items, g_object_unref);
        return key;
    }

    bool store(SecretService *service, const std::string &key)
    {
        auto collection = heldObject(
            secret_collection_for_alias_sync(service, SECRET_COLLECTION_DEFAULT, SECRET_COLLECTION_NONE, limit.get(), &error));
        return collection && !secret_collection_get_locked(collection.get())
               && secret_password_store_sync(&schema, SECRET_COLLECTION_DEFAULT, "琴房", key.c_str(), limit.get(), &error, "app",
                                             "qinfang", nullptr);
    }
};
}

bool hasSessionBus()
{
    if (std::getenv("DBUS_SESSION_BUS_ADDRESS"))
        return true;
    const char *runtime = std::getenv("XDG_RUNTIME_DIR");
    return runtime && ::access((std::string(runtime) + "/bus").c_str(), F_OK) == 0;
}

std::optional<std::string> desktopKey(const std::string &fresh)
{
    if (!hasSessionBus())
        return std::nullopt;
    KeySearch search;
    auto service = heldObject(secret_service_get_sync(SECRET_SERVICE_OPEN_SESSION, search.limit.get(), &search.error));
    if (!service)
        return std::nullopt;
    auto key = search.find(service.get());
    if (!key && !search.error && !fresh.empty() && search.store(service.get(), fresh))
        key = fresh;
    return key;
}
