#include "teaching/handin/TeachWork.h"

#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "messaging/ToolBox.h"
#include "teaching/handin/StudentWorks.h"

using QK::WebAPI::Client::ViewHomeWork;

static const PageEntry teachWorkPage{"TeachWork", "Teaching/TeachWorkPage"};

static void nameHomework(ViewHomeWork &homework)
{
    homework.Content = ToolBox::Work::readSummary(homework.Content).name;
    if (homework.HomeWorkID == 0)
        homework.Content = "自主练习";
    else if (homework.Content.isEmpty())
        homework.Content = homework.MusicTitle;
}

TeachWork::TeachWork(QObject *parent)
    : SceneScript(parent),
      m_homework(this, {.takes = [this](const ViewHomeWork &homework) { return isInTab(homework); }, .adapt = nameHomework})
{}

void TeachWork::Awake()
{
    keep(SeverLoad::userChanged.subscribe([] { Pages::get().close("TeachWork"); }));
    connect(&Pages::get(), &Pages::closed, this, [this](const QString &page) {
        if (page == StudentWorks::PageName)
            m_homework.reload();
    });
    m_homework.start({.fetch = [](int) { return QK::WebAPI::Client::HomeworkApi::GetHomeWorks(); }});
}

bool TeachWork::isInTab(const ViewHomeWork &homework) const
{
    return PulishState == History || (PulishState == Uncorrected) == (homework.UncorrectedCount > 0);
}

void TeachWork::setTab(Tab tab)
{
    PulishState = tab;
    emit tabChanged();
    m_homework.Init(m_homework.backing());
    m_homework.reload();
}

void TeachWork::WorkChild(int row)
{
    if (const auto homework = m_homework.GetItemDataByIndex(row))
        Pages::get().open(StudentWorks::PageName, {{"homeWorkId", homework->HomeWorkID}, {"title", homework->Content}});
}
