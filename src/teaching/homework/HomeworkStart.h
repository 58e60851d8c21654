#pragma once
#include "engine/SceneScript.h"
#include "teaching/homework/WorkData.h"
#include "webapi/Records.h"

/// Starts an open homework: opens its song's page with its mode chosen, or the library when it names no song. From then
/// until that song's page closes, SingDetails::homeworkData and homeworkid say which homework a run answers.
/// It stands on the homework page, so leaving that page while the song is being fetched starts nothing.
class HomeworkStart : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool busy MEMBER m_busy NOTIFY busyChanged)
public:
    static void start(const WorkData &work) { s_asked(work); }
    /// Gives up waiting for the song.
    Q_INVOKABLE void cancel();
    /// Goes straight into a practice scene. No control calls it: a homework starts on its song's page.
    Q_INVOKABLE void loadAsync(const QString &ScenesNaem);

    void Awake() override;

signals:
    void busyChanged();

private:
    void findSong(const WorkData &work);
    static void openSong(const WorkData &work, const QK::WebAPI::Client::Music &song, const QString &folderScore);
    static void begin(const WorkData &work);
    static void openLibrary();
    void setBusy(bool busy);

    static constexpr const char *SongTask = "song";
    static inline base::Event<WorkData> s_asked;
    bool m_busy = false;
};
