#pragma once
#include <mpv/client.h>
#include <mpv/render.h>
#include <mpv/stream_cb.h>

/// The functions of libmpv that we use. The library is loaded with the first video and not linked: it brings more than
/// 200 others along, which would add a tenth of a second to every start of the app.
struct MpvLibrary {
    /// Blocks while the library loads: not for the main thread. Null when it is missing.
    static const MpvLibrary *get();

    decltype(&mpv_create) create;
    decltype(&mpv_initialize) initialize;
    decltype(&mpv_terminate_destroy) terminateDestroy;
    decltype(&mpv_set_option_string) setOption;
    decltype(&mpv_command_async) commandAsync;
    decltype(&mpv_observe_property) observeProperty;
    decltype(&mpv_wait_event) waitEvent;
    decltype(&mpv_set_wakeup_callback) setWakeupCallback;
    decltype(&mpv_stream_cb_add_ro) addProtocol;
    decltype(&mpv_render_context_create) createRenderer;
    decltype(&mpv_render_context_free) freeRenderer;
    decltype(&mpv_render_context_set_update_callback) setUpdateCallback;
    decltype(&mpv_render_context_update) updateRenderer;
    decltype(&mpv_render_context_render) render;
};
