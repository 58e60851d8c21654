#pragma once
#include "engine/SceneScript.h"
#include "piano/Models.h"

/// The app's side of the piano link: the list of pianos, connecting, the link watchdog, the connection prompts.
/// One lives from the start of the main scene to log-out, and ticks behind other scenes.
class communicationManger : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
public:
    static inline communicationManger *instance = nullptr;
    /// "钢琴已连接", "钢琴已断开": one text a frame, on the main thread.
    static inline base::Event<QString> prompTmessage_event;
    static inline bool gangqing = false;          ///< a connection is pending
    static inline bool IsHorizontalScreen = false; ///< the work player fills the landscape screen

    void ChengerYJCJModer(QK::Piano::Communication::Models::WorkModeEnum mode);
};
