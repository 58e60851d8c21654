#include "works/editor/UnsavedWorks.h"

#include "account/SeverLoad.h"
#include "media/capture/VideoRecorder.h"
#include "shell/HomeServices.h"
#include "webapi/FlieTool.h"
#include "webapi/SerializeDataManager.h"
#include "works/creations/LoadContent.h"

void UnsavedWorks::keep(const Drafts::Work &work) const
{
    SerializeDataManager::SaveData(m_folder, QString::number(work.Id), work);
}

int UnsavedWorks::makeDrafts(const QFileInfoList &left) const
{
    int made = 0;
    for (const QFileInfo &file : left)
        guarded("unsaved work", [&] { made += makeDraft(file.filePath()); });
    return made;
}

bool UnsavedWorks::makeDraft(const QString &path) const
{
    auto work = SerializeDataManager::BenLoadData<Drafts::Work>(path);
    const bool isNew = work && !QFile::exists(m_drafts.pathOf(work->Id)); // else it was saved at the last moment
    if (isNew) {
        work->VideoUrl = ToolBox::FlieTool::PresentPath(work->VideoUrl, QFileInfo(m_folder).path());
        if (!work->VideoUrl.isEmpty() && !VideoRecorder::recover(work->VideoUrl)) {
            work->VideoUrl = QString();
            work->VideoOffset = work->VideoTime = 0;
        }
        m_drafts.write(*work);
    }
    QFile::remove(path);
    return isNew;
}

namespace {
class UnsavedWorksRescue : public SceneScript {
    void Awake() override
    {
        rescue();
        keep(SeverLoad::userChanged.subscribe([this] { rescue(); }));
    }

    // Only the list is made in turn with the editor's writes: they would wait for the films.
    void rescue()
    {
        constexpr double ListPatienceSeconds = 60;
        if (SeverLoad::LocalAllPaths.isEmpty())
            return;
        const UnsavedWorks works(SeverLoad::LocalAllPaths);
        runWrite(
            "draft", ListPatienceSeconds, [works] { return works.left(); },
            [this, works](const auto &left) {
                if (left && !left->isEmpty())
                    makeDrafts(works, *left);
            });
    }

    void makeDrafts(const UnsavedWorks &works, const QFileInfoList &left)
    {
        constexpr double VideoPatienceSeconds = 600;
        runWrite(
            "unsaved works", VideoPatienceSeconds, [works, left] { return works.makeDrafts(left); },
            [](const auto &made) {
                if (made && *made > 0)
                    LoadContent::draftsOutdated();
            });
    }
};

const HomeService<UnsavedWorksRescue> unsavedWorksRescue;
}
