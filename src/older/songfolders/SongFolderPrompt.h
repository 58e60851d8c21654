#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"
#include "webapi/Records.h"

/// The page "PassSures", to which nothing leads: asks before it downloads a song into a folder.
class SongFolderPrompt : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString question READ question CONSTANT)
    Q_PROPERTY(bool hasSong READ hasSong CONSTANT)
    Q_PROPERTY(bool busy MEMBER m_busy NOTIFY busyChanged)
    Q_PROPERTY(double sceneProgress MEMBER m_sceneProgress NOTIFY sceneProgressChanged) // 0 to 1
public:
    // Set by whoever opens the page
    static inline SceneStatic<QK::WebAPI::Client::Music> musicdatas;
    static inline SceneStatic<QString> FilePath;

    bool hasSong() const { return !FilePath->isEmpty(); }
    QString question() const { return hasSong() ? "下载《" + musicdatas->Title + "》？" : "没有要下载的曲子"; }
    Q_INVOKABLE void sure();
    Q_INVOKABLE void OnRefuseClick();
    /// Loads a sub-scene behind a progress line in the prompt, which closes when the scene is there or has failed.
    void enterScene(const QString &scene);

signals:
    void busyChanged();
    void sceneProgressChanged();

private:
    bool m_busy = false;
    double m_sceneProgress = 0;
};
