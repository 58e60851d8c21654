#pragma once
#include "base/Event.h"
#include "engine/Statics.h"

#include <QStringList>

class game6manger {
public:
    static inline UserStatic<QString> Game6ChangeGroupHead; ///< server path of the picture chosen for a group
    static inline Flag ChangeGroupHeadUpdate;               ///< Game6ChangeGroupHead holds a new choice
    /// A file to be sent to the chat's partner: its path, its name without ending, its size in bytes.
    static inline base::Event<const QStringList &> sendTxtMessge;
};
