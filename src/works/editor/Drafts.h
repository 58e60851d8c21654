#pragma once
#include "piano/Models.h"
#include "webapi/Records.h"

/// A user's unpublished works, one enciphered file each: <user folder>/AllCreate/<Id>.txt (see docs/editor.md).
/// Everything here waits for the disk, so make it on the main thread and use it in a task:
///
///     runTask("drafts", 30, [drafts = Drafts(SeverLoad::LocalAllPaths)] { return drafts.list(); }, ...);
class Drafts {
public:
    using Work = QK::WebAPI::Client::CreativeCenter;
    using Keys = std::vector<QK::Piano::Communication::Models::PlayKey>;

    explicit Drafts(QString userFolder) : m_userFolder(std::move(userFolder)) {}

    QString folder() const { return m_userFolder + "/AllCreate"; }
    QString pathOf(qint64 id) const { return folder() + QStringLiteral("/%1.txt").arg(id); }

    /// The works of all draft files, the one saved last first. A file that can't be read is logged and left alone.
    QList<Work> list() const;
    /// Nothing when there is no such draft. Throws when its file can't be read or holds something else.
    std::optional<Work> read(qint64 id) const;
    /// Creates or replaces the work's file. Throws when it can't, and leaves the old file as it was.
    void write(const Work &work) const;
    /// Deletes the draft's file, then its video, unless another draft has that too. Throws when the draft stays.
    void remove(const Work &work) const;

    /// For a new work: the digits of that moment without leading zeros, or the next number that no draft has.
    qint64 freeId(const QDateTime &now) const;

    /// The keys in a work's `PlayData_B`; nothing when that can't be decoded.
    static std::optional<Keys> keysOf(const Work &work);
    /// Packs the keys into `PlayData_B`, under the work's `SecretCode`.
    static void setKeys(Work &work, const Keys &keys);

private:
    QString m_userFolder;
};
