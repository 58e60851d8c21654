#pragma once
#include "engine/Statics.h"
#include "lists/PagedList.h"

/// The picture library: the pictures that the user has uploaded, the newest first. The statics are the library itself,
/// with its copy on the device; an object is the list that a page shows of it. Main thread.
class ImageSoure : public PagedList<QK::WebAPI::Client::UploadFile> {
public:
    using UploadFile = QK::WebAPI::Client::UploadFile;
    static constexpr int PageSize = 100;

    /// What has been read or added since the user signed in.
    static inline UserStatic<QList<UploadFile>> DataAll;
    /// The folder of the local copy, the store "PictureList".
    static QString FilePath();

    /// Tell the library what has happened on the server, whether a page shows it or not.
    static void add(const UploadFile &picture);
    static void remove(const QList<qint64> &ids);
    /// Fetches a local copy if there is none yet, so that the library's page opens at once.
    static void fetchLocalCopy();

    explicit ImageSoure(SceneScript *owner);
    /// Shows the local copy at once, and then what the server has.
    void load();

private:
    using Change = std::function<void(Rows &)>;
    static void change(const Change &apply);
    void showChange(const Change &apply);
    void keepShownRows();

    static inline base::Event<const Change &> s_changed;
    base::Subscription m_changes;
    std::optional<QList<qint64>> m_storedIds;
    /// Shared with the fetch, which runs off the main thread.
    std::shared_ptr<std::atomic<int>> m_heldPages = std::make_shared<std::atomic<int>>(1);
};
