#include "teaching/homework/AccpetWorks.h"

#include "engine/Pages.h"
#include "library/musiclAB.h"
#include "shell/Load.h"
#include "social/bubbles/ChatFiles.h"
#include "teaching/homework/HomeworkStart.h"

static const PageEntry receivedHomeworkPage{AccpetWorks::PageName, "Teaching/ReceivedHomeworkPage"};

void AccpetWorks::Init(const ToolBox::Work &card)
{
    WorkData work(card);
    work.type = WorkData::Open;
    work.music_Title = card.workName;
    work.TeachImage = ChatFiles::address(card.OwnerHeadimageURL);
    work.time = QDateTime::currentDateTime(); // a card doesn't say when it was sent
    open(work, FromChat);
}

void AccpetWorks::open(const WorkData &work, Origin origin)
{
    s_next = work;
    WorkTypeNumber = origin;
    Pages::get().open(PageName);
}

void AccpetWorks::Awake()
{
    if (!hasSong() || !m_work.music_Poster.isEmpty())
        return;
    using namespace QK::WebAPI::Client;
    const auto fetchSong = [id = m_work.workID] { return Fetched<Music>(HttpApi::GetMusical(id)).value; };
    runTask("poster", 15, fetchSong, [this](auto song) {
        m_work.music_Poster = song ? musiclAB::of(**song).posterAddress() : QString();
        emit textsChanged();
    });
}

void AccpetWorks::OnReturnClick() { Pages::get().close(PageName); }

void AccpetWorks::OnStartPracticeClcik()
{
    if (!canStart())
        return;
    const WorkData work = m_work; // this script ends with its page
    OnReturnClick();
    HomeworkStart::start(work);
}

WorkTexts AccpetWorks::texts() const
{
    WorkTexts texts = WorkTexts::of(m_work);
    if (isFree())
        texts.title = QStringLiteral("练习%1次").arg(m_work.PricticeSum);
    if (m_origin != Unknown)
        texts.time.prepend(m_origin == FromList ? "布置于 " : "查看于 ");
    return texts;
}

QVariantList AccpetWorks::terms() const
{
    const auto term = [](const QString &name, const QString &value) { return QVariantMap{{"name", name}, {"value", value}}; };
    return {term("截止日期", m_work.Endtime.simplified()),    term("练习模式", WorkTexts::versionAndMode(m_work)),
            term("速度（BPM）", QString::number(m_work.BPM)), term("练习时长（秒）", QString::number(m_work.prtime)),
            term("节奏", QString::number(m_work.rhythm)),     term("时值", QString::number(m_work.timevalue)),
            term("力度", QString::number(m_work.power))};
}
