#pragma once
#include "webapi/Records.h"

#include <functional>

/// What comments are about, a song or a work, and the copy of them on the device. A value, for any thread.
struct CommentSubject {
    using Comments = QList<QK::WebAPI::Client::ViewComment>;

    int collectionEnumId = 0;
    qint64 contentId = 0;
    QString folder; ///< holds the copy, named by `contentId`, and the user's likes

    /// Main thread.
    static CommentSubject ofWork(qint64 workId);

    std::optional<Comments> readCopy() const;
    void writeCopy(const Comments &comments) const;
    /// Does nothing without a copy: a list of one new comment would be taken for all of them.
    void changeCopy(const std::function<void(Comments &)> &change) const;
};
