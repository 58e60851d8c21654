/*
 * Starts and stops the local camera preview, and signals each change.
 */
#include "workshop/video/VideoViewScript.h"

#include "engine/Pages.h"
#include "live/views/VideoService.h"

static const PageEntry videoViewPage{"VideoViewScript", "Workshop/VideoViewPage"};

void VideoViewScript::setEnabled(bool enabled)
{
    // Asking for the present state does nothing, so onDestroy() stops the preview only if it is
    // on.
    if (std::exchange(m_enabled, enabled) == enabled)
        return;
    if (enabled)
        VideoService::get().startLocalPreview();
    else
        VideoService::get().stopLocalPreview();
    emit enabledChanged();
}
