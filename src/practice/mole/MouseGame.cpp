#include "practice/mole/MouseGame.h"

#include "engine/Device.h"
#include "engine/Pages.h"
#include "practice/mole/WAMStartUI.h"
#include "shell/EditorPages.h"
#include "shell/SceneSwitch.h"

static const PageEntry moleEntryPage{MouseGame::PageName, "Practice/MoleEntryPage"};

void MouseGame::MoseClick()
{
    startRoutine(SceneSwitch::enter(WAMStartUI::scene, [] { Device::get().setLandscape(true); }));
}

void MouseGame::OnCloes()
{
    if (SceneSwitch::isBusy()) // the switch is a routine of this script
        return;
    EditorPages::OnBluetoothHide();
    Pages::get().close(PageName);
}

void MouseGame::Update(double dt)
{
    if (m_noticeAlpha > 0)
        setNoticeAlpha(std::max(0.0, m_noticeAlpha - dt / 5));
}

void MouseGame::setNoticeAlpha(double alpha)
{
    m_noticeAlpha = alpha;
    emit noticeAlphaChanged();
}
