#pragma once
#include "shell/Load.h"

#include <QStringList>

/// A folder or file as the picker shows it.
struct FolderEntry {
    QString name, path;
    QString thumbnail; ///< an address for Picture; empty for what is no picture
    QString icon;
    bool isFolder = false;

    template <class Visit> static void eachField(const FolderEntry &entry, Visit &&visit)
    {
        visit("name", entry.name);
        visit("path", entry.path);
        visit("thumbnail", entry.thumbnail);
        visit("icon", entry.icon);
        visit("isFolder", entry.isFolder);
    }
};

namespace FolderListing {

/// Name patterns, as "*.png"
QStringList picturePatterns();
QStringList videoPatterns();

/// The sub-folders by name, then the files that match a pattern, the newest first. Nothing hidden. Blocks.
Fetched<QList<FolderEntry>> read(const QString &folder, const QStringList &patterns);

}
