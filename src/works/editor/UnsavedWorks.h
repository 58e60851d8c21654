#pragma once
#include "works/editor/Drafts.h"

#include <QDir>

/// The work in the editor as it was a few seconds ago, in "<user folder>/UnsavedWorks", for as long as it is neither saved
/// nor dropped. What a killed process has left there becomes a draft at the next start. Everything here waits for the disk.
class UnsavedWorks {
public:
    explicit UnsavedWorks(const QString &userFolder) : m_drafts(userFolder), m_folder(userFolder + "/UnsavedWorks") {}

    void keep(const Drafts::Work &work) const;
    void drop(qint64 id) const { QFile::remove(pathOf(id)); }
    /// What an earlier process has left, as long as no work is open.
    QFileInfoList left() const { return QDir(m_folder).entryInfoList({"*.txt"}, QDir::Files); }
    /// Gives how many drafts there are more. To copy a long film takes minutes.
    int makeDrafts(const QFileInfoList &left) const;

private:
    QString pathOf(qint64 id) const { return m_folder + QStringLiteral("/%1.txt").arg(id); }
    bool makeDraft(const QString &path) const;

    Drafts m_drafts;
    QString m_folder;
};
