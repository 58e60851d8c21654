#include "shell/EditorPages.h"

#include "device/communicationManger.h"
#include "piano/Piano_Play.h"
#include "shell/SceneSwitch.h"
#include "works/CreatRank.h"
#include "works/PlayViode.h"
#include "works/Playing.h"

#include <QCoreApplication>
#include <QThread>

using QK::Piano::Communication::Manager::Piano_Play;

// Whoever asks from another thread may do so while the main scene goes: only the main thread touches the pages.
template <class Call> static void onPages(Call call)
{
    auto now = [call] {
        if (EditorPages::instance)
            call(*EditorPages::instance);
    };
    if (QThread::currentThread() == qApp->thread())
        now();
    else
        QMetaObject::invokeMethod(qApp, now, Qt::QueuedConnection);
}

void EditorPages::Awake()
{
    instance = this;
    IsOpenSingMusicPage = false;
    BleNum = BleSing = 0;
    Init_event();
    on(SceneSwitch::returned, [this] { Init_event(); });
    on(SceneSwitch::failed, [this](const QString &text) { OnProtmptPageShow(text); });
}

void EditorPages::onDestroy()
{
    Remove_event();
    if (instance == this)
        instance = nullptr;
}

void EditorPages::set(const char *page, bool shown)
{
    onPages([name = QString::fromLatin1(page), shown](EditorPages &self) {
        if (self.pages.contains(name) == shown)
            return;
        if (shown)
            self.pages.append(name);
        else
            self.pages.removeAll(name);
        emit self.shownChanged();
    });
}

void EditorPages::showText(const char *page, QString EditorPages::*place, const QString &text)
{
    onPages([page, place, text](EditorPages &self) {
        self.*place = text;
        ++self.texts[QLatin1String(page)];
        emit self.textsChanged();
        set(page, true);
    });
}

void EditorPages::OnProtmptPageShow(const QString &text) { showText("ProtmptPage", &EditorPages::promptText, text); }

void EditorPages::OnHorizontalScreenProtmptPage(const QString &text)
{
    showText("HorizontalScreenProtmptPage", &EditorPages::landscapeText, text);
}

void EditorPages::hideLater(const char *page, double seconds)
{
    onPages([page, seconds](EditorPages &self) {
        const QString name = QLatin1String(page);
        self.invokeLater(seconds, [&self, page, name, number = self.texts[name]] {
            if (number == self.texts[name])
                hide(page);
        });
    });
}

void EditorPages::IntentShow(const QString &text, double seconds)
{
    showText("IntentPrompt", &EditorPages::noticeText, text);
    if (seconds > 0)
        hideLater("IntentPrompt", seconds);
}

void EditorPages::OnBlePromptBoxPageShow(const QString &text) { showText("BlePromptBox", &EditorPages::pianoText, text); }
void EditorPages::OnBlePromptBoxPageHide() { hideLater("BlePromptBox", 1.5); }

void EditorPages::setLook(ButtonLook now)
{
    look = now;
    emit buttonLookChanged();
}

void EditorPages::OnBleButtonOpen()
{
    onPages([](EditorPages &self) { self.setLook(BleNum != 1 && BleSing == 1 ? SongLook : VideoLook); });
}

void EditorPages::OnBleButtonClose()
{
    onPages([](EditorPages &self) { self.setLook(HomeLook); });
}

void EditorPages::shows()
{
    IsOpenSingMusicPage = true;
    show("SingMusicPage");
}

void EditorPages::LiveStreamPageShow()
{
    OnBluetoothShow();
    show("LiveStreamPage");
}

void EditorPages::LiveStreamPageHide()
{
    hide("LiveStreamPage");
    onPages([](EditorPages &self) { self.invokeLater(0.5, OnBluetoothHide); }); // it has slid out
}

void EditorPages::Init_event()
{
    pianoPrompts = communicationManger::prompTmessage_event.subscribe([this](const QString &text) { deal_prompTmessage(text); });
}

void EditorPages::deal_prompTmessage(const QString &messge)
{
    const bool gone = messge == u"钢琴已断开";
    if (!gone && messge != u"钢琴已连接")
        return;
    if (gone && CreatRank::speed > 0) {
        CreatRank::speed = 0;
        Piano_Play::PlayPause();
        if (auto *bar = Playing::LocalObject) {
            bar->isPlaying = true;
            bar->OnPlayClick();
        }
    }
    if (auto *player = PlayViode::LocalObject; player && pages.contains(QLatin1String("CreatePage"))) {
        player->IsPlayOrPause = true;
        player->OnPlayOrPause();
    }
}
