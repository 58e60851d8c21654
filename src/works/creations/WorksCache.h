#pragma once
#include "webapi/Records.h"

/// The device's copy of the works that a user has handed in: the store "CreativeCenterList" beside the drafts. It waits
/// for the disk, so make it on the main thread and use it in a task.
class WorksCache {
public:
    using Works = QList<QK::WebAPI::Client::CreativeCenter>;

    explicit WorksCache(const QString &userFolder);

    std::optional<Works> read() const;
    void write(const Works &works) const;
    void forget(qint64 workId) const;

private:
    QString m_folder;
};
