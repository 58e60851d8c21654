#pragma once
#include "live/session/Video_KAVUUI.h"
#include "live/sharing/PianoSharing.h"
#include "live/views/videoOneManger.h"
#include "piano/RetransmissionGateway.h"
#include "testing/School.h"

/// What a member has of a class or a call, with the last digit for each user: "piano 1, pictures 1 3" says that the piano
/// is on the relay and has started on the timeline of user 1, and that the pictures of users 1 and 3 are on the screen. Empty
/// outside.
inline QString liveState(School &school)
{
    const auto *session = Video_KAVUUI::instance;
    if (!session || session->videoMode() == Video_KAVUUI::Idle)
        return {};
    QStringList pictures;
    std::function<void(QQuickItem *)> collect = [&](QQuickItem *item) {
        if (auto *view = qobject_cast<videoOneManger *>(item); view && view->isVisible() && view->hasPicture())
            pictures += view->UserID().isEmpty() ? "own" : view->UserID().right(1);
        std::ranges::for_each(item->childItems(), collect);
    };
    collect(school.window().contentItem());
    pictures.sort();
    const bool started = session->sharing()->piaonState() >= PianoSharing::PiaonState::Started
                         && QK::Piano::Communication::Manager::RetransmissionGateway::IsConnected();
    return "piano " + (started ? session->authorityId().right(1) : "waits") + ", pictures " + pictures.join(u' ');
}
