#include "practice/results/OldResults.h"

#include "library/song/SingDetails.h"

using QK::WebAPI::Client::HttpApi;

static constexpr int MostOldResults = 100;
static constexpr double NotesPatienceSeconds = 15;
static const QString NotesTask = "played notes";

void OldResults::ShowGradeBg()
{
    gradeBg_isShow = !gradeBg_isShow;
    cancelTask(NotesTask);
    setAwaited(0);
    emit openChanged();
    if (!gradeBg_isShow)
        return;
    emit opened();
    GetOldGradeList();
}

void OldResults::GetOldGradeList()
{
    using namespace QK::WebAPI::Client;
    const PageTablePara page{1, MostOldResults, "_MusicId|" + QString::number(SingDetails::Musics->Id)};
    const auto show = [this](const QList<PlayInfo> &results) {
        QList<oldGarde_Property> rows;
        for (const PlayInfo &result : results) {
            const QDateTime saved = result.UpdateTime.toLocalTime();
            rows += {result.Id, saved.toString("HH:mm:ss"), saved.toString("yyyy年M月d日"),
                     "综合得分:" + QString::number(result.Grades)};
        }
        m_rows.set(rows);
    };
    m_rows.set({});
    m_load.start({.fetch = [page] { return HttpApi::QueryPlayList(int(GameTypeEnum::走谱), page); }, .show = show});
}

void OldResults::GetOldGrade(qint64 id)
{
    setAwaited(id);
    runTask(
        NotesTask, NotesPatienceSeconds, [id] { return HttpApi::GetPlayData(id); },
        [this](auto reply) {
            setAwaited(0);
            if (!reply || reply->Code != 0 || !reply->Data)
                return emit prompted(Texts::LoadFailedPrompt);
            if (gradeBg_isShow)
                ShowGradeBg();
            emit fetched(reply->Data->PlayData);
        });
}

void OldResults::setAwaited(qint64 id)
{
    if (std::exchange(m_awaitedId, id) != id)
        emit awaitedChanged();
}
