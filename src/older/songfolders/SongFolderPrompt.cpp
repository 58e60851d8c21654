#include "older/songfolders/SongFolderPrompt.h"

#include "engine/Pages.h"
#include "older/songfolders/SongFolders.h"
#include "shell/EditorPages.h"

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

void SongFolderPrompt::OnRefuseClick() { Pages::get().close("PassSures"); }
