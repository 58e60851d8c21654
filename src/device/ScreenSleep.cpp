#include "device/ScreenSleep.h"

#include "account/DesktopKey.h"
#include "base/Debugger.h"
#include "base/Pool.h"

#include <mutex>

// GLib has members of this name; Qt, which may come first in a joint build, a macro.
#pragma push_macro("signals")
#undef signals
#include <gio/gio.h>
#pragma pop_macro("signals")

static void inhibitScreenSaver()
{
    if (!hasSessionBus())
        return;
    GError *error = nullptr;
    GVariant *cookie = nullptr;
    // Never given back: the desktop lets the screen sleep again when this connection ends.
    if (auto *bus = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, &error)) {
        g_dbus_connection_set_exit_on_close(bus, false); // else GLib ends the program with the bus
        cookie = g_dbus_connection_call_sync(bus, "org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver",
                                             "org.freedesktop.ScreenSaver", "Inhibit", g_variant_new("(ss)", "琴房", "弹琴"),
                                             nullptr, G_DBUS_CALL_FLAGS_NONE, 2000, nullptr, &error);
    }
    if (cookie)
        g_variant_unref(cookie);
    if (error)
        Debugger::Log(std::string("the screen may sleep: ") + error->message);
    g_clear_error(&error);
}

void neverSleep()
{
    static std::once_flag once;
    std::call_once(once, [] { base::runTask(inhibitScreenSaver); });
}
