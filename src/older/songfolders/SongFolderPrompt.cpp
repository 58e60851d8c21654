#include "older/songfolders/SongFolderPrompt.h"

#include "engine/Pages.h"
#include "older/songfolders/SongFolders.h"
#include "shell/EditorPages.h"
#include "shell/SceneSwitch.h"

static const PageEntry songFolderPromptPage{"PassSures", "Older/SongFolderPromptPage", Pages::Panel};

void SongFolderPrompt::sure()
{
    if (!hasSong())
        return OnRefuseClick();
    m_busy = true;
    emit busyChanged();
    auto work = [song = *musicdatas, folder = *FilePath] { return SongFolders::LoadsIntent(song, folder); };
    runWrite("song folder", 60, work, [this](auto filled) {
        EditorPages::OnProtmptPageShow(filled.value.value_or(false) ? "下载成功" : "下载失败，请重试");
        OnRefuseClick();
    });
}

void SongFolderPrompt::enterScene(const QString &scene)
{
    if (m_busy || SceneSwitch::isBusy())
        return;
    m_busy = true;
    emit busyChanged();
    on(SceneSwitch::failed, [this](const QString &) { OnRefuseClick(); });
    const auto showProgress = [this](double progress) {
        m_sceneProgress = progress;
        emit sceneProgressChanged();
    };
    startRoutine(SceneSwitch::enterBehind(scene, showProgress, [this] { OnRefuseClick(); }));
}

void SongFolderPrompt::OnRefuseClick() { Pages::get().close("PassSures"); }
