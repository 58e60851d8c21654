#include "shell/MusicSelect.h"

#include "account/SetAlls.h"
#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "library/catalogue/PullRefttoRight.h"
#include "library/song/SingDetails.h"
#include "shell/EditorPages.h"
#include "social/conversations/MessData.h"
#include "social/conversations/MessageTab.h"
#include "teaching/homework/PerSons.h"
#include "webapi/HttpApi.h"
#include "works/creations/LoadContent.h"
#include "works/square/SqureData.h"

using QK::WebAPI::Client::HttpApi;

static int tabOf(const QString &bigPage)
{
    static const QMap<QString, int> tabs{
        {PullRefttoRight::PageName, 0}, {"SquarePage", 1}, {"ZhiboPage", 2}, {MessageTab::PageName, 3}, {SetAlls::PageName, 7}};
    return tabs.value(bigPage, -1);
}

void MusicSelect::Awake()
{
    EditorPages::BG = this;
    // They are made anew when the next user opens them.
    keep(SeverLoad::userChanged.subscribe([] { Pages::get().endWaiting(); }));
}

void MusicSelect::onDestroy()
{
    if (EditorPages::BG == this)
        EditorPages::BG = nullptr;
}

void MusicSelect::Start()
{
    if (SeverLoad::LocalAllPaths.isEmpty() && !SeverLoad::PianoUser.Telephone.isEmpty())
        SeverLoad::setUser(SeverLoad::PianoUser);
    SquarePage();
    invokeLater(0.2, [] { Pages::get().prepare(); });
}

void MusicSelect::Update(double)
{
    if (MessData::ReturnFistPage.take())
        SquarePage();
}

void MusicSelect::LeftButton(int num)
{
    if (num >= 0 && num <= 7 && std::exchange(m_tab, num) != num)
        emit tabChanged();
}

void MusicSelect::ButtonBigScenePage(const QString &name) { Pages::get().open(name); }

void MusicSelect::ButtonScene(const QString &name)
{
    Pages::get().closeInTab();
    if (!name.isEmpty())
        Pages::get().open(name);
}

void MusicSelect::showTab(const QString &bigPage)
{
    LeftButton(tabOf(bigPage));
    ButtonBigScenePage(bigPage);
}

void MusicSelect::MusicPage()
{
    showTab(PullRefttoRight::PageName);
    EditorPages::BleSing == 1 ? EditorPages::OnBleButtonOpen() : EditorPages::OnBleButtonClose();
}

void MusicSelect::SquarePage()
{
    SqureData::isStartCom = true;
    showTab("SquarePage");
    EditorPages::OnBleButtonClose();
}

void MusicSelect::ZhiboPage()
{
    showTab("ZhiboPage");
    EditorPages::OnBleButtonClose();
}

void MusicSelect::MessagePage() { showTab(MessageTab::PageName); }

void MusicSelect::SetClick()
{
    SetAlls::MyInformation = true;
    showTab(SetAlls::PageName);
}

void MusicSelect::CreateCentronClick() { ButtonScene(LoadContent::PageName); }

void MusicSelect::PersonScene() { ButtonScene(PerSons::PageName); }

void MusicSelect::HeadImageTime()
{
    const QString address = HttpApi::resolve(SeverLoad::PianoUser.HeaderImg);
    runTask(
        "head picture", SeverLoad::Patience, [address] { return HttpApi::GetImgCache(address); },
        [](auto) { isHeadUpdate = true; });
}

void MusicSelect::Intent() { EditorPages::IntentHide(); }

void MusicSelect::PingTime(int time) { SingDetails::PingTime(time); }
