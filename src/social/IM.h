#pragma once
#include "messaging/Records.h"

#include <QStringList>

namespace ToolBox {

struct IMConfigurationFile {
    QStringList ToppingMessgeS, NoDisturbMessgeS; ///< ids of conversations, in the order in which they were set
};

/// Which conversations the user has pinned or muted on this device, and two texts of the chat screens. Main thread.
class IM {
public:
    static inline IMConfigurationFile iMConfiguration;

    /// Loads the present user's file; without one nothing is pinned or muted.
    static void Get_IMConfigurationFile();
    static void Set_IMConfigurationFile();

    static bool jungeIsToppingMessge(const QString &id) { return iMConfiguration.ToppingMessgeS.contains(id); }
    static bool jungeIsNoDisturbMessge(const QString &id) { return iMConfiguration.NoDisturbMessgeS.contains(id); }
    // Each change is saved at once.
    static void AddToppingMessge(const QString &id);
    static void RemoveToppingMessge(const QString &id);
    static void AddNoDisturbMessge(const QString &id);
    static void RemoveNoDisturbMessge(const QString &id);

    /// What stands for a message in the conversation list.
    static QString messgeToShow(const im::Element &element);
    /// "500B", "1.5KB", "1.9M": cut to hundredths, not rounded.
    static QString FileSizetoString(qint64 sizeBytes);
};

}
