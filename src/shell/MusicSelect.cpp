#include "shell/MusicSelect.h"

#include "account/SetAlls.h"
#include "account/SeverLoad.h"
#include "base/Files.h"
#include "library/GridView.h"
#include "library/MusicDataLoads.h"
#include "library/SingDetails.h"
#include "library/SousuoButton.h"
#include "lists/DataSoureSeach.h"
#include "lists/DataSouresMrg4.h"
#include "lists/PullReftSeach.h"
#include "media/PermissionsState.h"
#include "shell/EditorPages.h"
#include "shell/Guide.h"
#include "social/MessData.h"
#include "works/SqureData.h"

#include <QDir>
#include <QDirIterator>

const QStringList MusicSelect::str{"\"", ":", "/", "?", "<", ">", "|", "*", QString(QChar(0x00a0)), "??"};

static void parkPianoButton(bool parked) { parked ? EditorPages::OnBluetoothShow() : EditorPages::OnBluetoothHide(); }

void MusicSelect::Awake()
{
    EditorPages::BG = this;
    pagenum = DataSum = 0;
    IsSousuo = isStarLoccal = isHeadUpdate = false;
    MusicTypeName.clear();
    Menus.clear();
    SqureData::SqureDataSousuo = MessData::ReturnFistPage = false;
    GridView::FistClick = SousuoButton::IndexSum = PullReftSeach::PreSeach = 0;
    DataSoureSeach::SeachData.clear();
    on(SeverLoad::userChanged, [this] { beginUser(); });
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
    beginUser();
}

void MusicSelect::beginUser()
{
    DataSum = 0;
    SingDetails::MusicCommentPath.clear();
    if (!SeverLoad::LocalAllPaths.isEmpty()) {
        SingDetails::MusicCommentPath = SeverLoad::LocalAllPaths + "/MusicComment";
        QDir().mkpath(SingDetails::MusicCommentPath);
    }
    emit userChanged();
}

void MusicSelect::Update(double)
{
    if (std::exchange(once, false))
        invokeLater(2, [this] { GetPermission(); });
    if (std::exchange(MessData::ReturnFistPage, false))
        SquarePage();
    if (std::exchange(fresh, false)) {
        if (std::exchange(SeverLoad::isGuid, false))
            Guid = Guide::isGuidStart = true;
        SquarePage();
    }
    if (std::exchange(isHeadUpdate, false))
        emit userChanged();
}

QString MusicSelect::userName() const { return SeverLoad::PianoUser.NickName; }
QString MusicSelect::userTelephone() const { return SeverLoad::PianoUser.Telephone; }
QString MusicSelect::userHead() const { return SeverLoad::PianoUser.HeaderImg; }

void MusicSelect::LeftButton(int num)
{
    if (num >= 0 && num <= 7)
        shownTab = num;
    emit changed();
}

void MusicSelect::ButtonBigScenePage(const QString &name)
{
    page = name;
    emit changed();
}

void MusicSelect::ButtonScene(const QString &name)
{
    sub = name;
    below = page;
    emit changed();
    if (!name.isEmpty())
        emit subPageOpened();
}

void MusicSelect::TypeMusic(const QString &name)
{
    category = name;
    emit changed();
}

void MusicSelect::MusicPage()
{
    if (DataSum != 0 && !MusicDataLoads::DataAll.isEmpty()) {
        MusicDataLoads::isLoading = true;
    } else {
        isStarLoccal = true;
        DataSum = 1;
    }
    parkPianoButton(IsSousuo);
    LeftButton(0);
    ButtonBigScenePage("Musics");
    EditorPages::BleSing == 1 ? EditorPages::OnBleButtonOpen() : EditorPages::OnBleButtonClose();
}

void MusicSelect::SquarePage()
{
    parkPianoButton(SqureData::SqureDataSousuo);
    LeftButton(1);
    ButtonBigScenePage("SquarePage");
    EditorPages::OnBleButtonClose();
    SqureData::isStartCom = true;
}

void MusicSelect::ZhiboPage()
{
    parkPianoButton(SqureData::SqureDataSousuo);
    LeftButton(2);
    ButtonBigScenePage("ZhiboPage");
    EditorPages::OnBleButtonClose();
}

void MusicSelect::MessagePage()
{
    parkPianoButton(true);
    LeftButton(3);
    ButtonBigScenePage("MessPage");
}

void MusicSelect::SetClick()
{
    SetAlls::MyInformation = true;
    parkPianoButton(true);
    LeftButton(7);
    ButtonBigScenePage("Set");
}

void MusicSelect::openSub(int number, const char *label, const char *name)
{
    sum = number;
    TypeMusic(label);
    ButtonScene(name);
}

void MusicSelect::openCategory(int number, const char *label, const char *key)
{
    MusicTypeName = GridView::SelectTypeName = key;
    DataSouresMrg4::isLoadDatas = true;
    if (GridView::FistClick == 0)
        GridView::FistClick = 1;
    pagenum = sum;
    openSub(number, label, "PopMove");
}

void MusicSelect::yuquALLClick()
{
    parkPianoButton(false);
    pagenum = sum;
    openSub(0, "MusicTagall", "yuepuChild");
}

void MusicSelect::wodeyuequClick()
{
    parkPianoButton(false);
    pagenum = 2;
    openSub(1, "MusicTagcollect", "wodeyuequChild");
}

void MusicSelect::jichuzhishiClick()
{
    SingDetails::isVideo = true;
    openSub(9, "MusicTag", "jiaochengChild");
}

void MusicSelect::sousuoClick()
{
    IsSousuo = true;
    parkPianoButton(true);
    auto &rows = DataSoureSeach::SeachData;
    rows.clear();
    QDirIterator files(SeverLoad::LocalAllPaths + "/MusicSeach", QDir::Files, QDirIterator::Subdirectories);
    while (!SeverLoad::LocalAllPaths.isEmpty() && files.hasNext()) {
        files.next();
        auto name = files.fileName().remove(".txt").toStdString();
        rows.append({-1, QString::fromStdString(base::nameText(name))});
    }
    if (!rows.isEmpty()) {
        PullReftSeach::PreSeach = 1;
        PullReftSeach::FistClick = SousuoButton::IndexSum != 0 ? 2 : 1;
        SousuoButton::IndexSum = 1;
    }
    pagenum = sum;
    sum = 2;
    ButtonScene("sousuoChild");
}

void MusicSelect::CreateCentronClick()
{
    parkPianoButton(true);
    LeftButton(2);
    sum = 13;
    ButtonScene("CreationCetren");
}

void MusicSelect::PersonScene()
{
    parkPianoButton(true);
    ButtonScene("PerSonCen");
}

void MusicSelect::closeSubPage()
{
    if (std::exchange(IsSousuo, false))
        sum = pagenum;
    ButtonScene({});
    // The tab and the piano button as the page below wants them.
    if (page == "Musics")
        MusicPage();
    else if (page == "SquarePage")
        SquarePage();
    else if (page == "ZhiboPage")
        ZhiboPage();
    else if (page == "MessPage")
        MessagePage();
    else if (page == "Set")
        SetClick();
}

void MusicSelect::GetPermission()
{
    auto ask = [](const char *name, int answer) {
        static constexpr const char *Words[] = {" 权限不允许", " 权限允许", " 等待询问"};
        Debugger::Log(std::string(name) + Words[answer]);
    };
    ask("Microphone", PermissionsState::GetMicrophonePermissionState());
    ask("Camera", PermissionsState::GetCameraPermissionState());
    ask("定位", PermissionsState::GetLocationState());
    Device::get().permission("android.permission.ACCESS_NETWORK_STATE");
    ask("wifi", PermissionsState::GetWifiState());
}
