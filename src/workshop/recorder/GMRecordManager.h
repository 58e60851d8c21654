#pragma once
#include "workshop/recorder/FFRecorder.h"

#include <QPointer>

/// Sets up and drives the recorder. Lives as long as the main scene, so that other pages can be recorded. A recording that
/// runs at its end is dropped.
class GMVCRManager : public QObject {
    Q_OBJECT
public:
    static GMVCRManager &Instance();
    ~GMVCRManager() override { CloseVCR(false); }

    /// False without a folder.
    bool CreateVCR(const QString &outputFolderPath, const QString &fileName);
    void OpenVCR();
    /// Ends the recording, and deletes it unless it is saved. What is being saved stays, whatever comes after.
    void CloseVCR(bool save);

    FFRecorder ffRecorder;

signals:
    void saved(const QString &file);

private:
    using QObject::QObject;
    bool m_created = false;
};

/// Names the recordings and knows their folder.
struct GMRecordManager {
    static inline qint64 recordID = -1; ///< the time of the last recording's start, YYMMDDhhmmss
    static QString recordingsVideoPath();
    static void OpenVCR();
    static void CloseVCR(bool save) { GMVCRManager::Instance().CloseVCR(save); }
};
