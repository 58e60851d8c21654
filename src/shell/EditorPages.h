#pragma once
#include "engine/SceneScript.h"

#include <QStringList>

/// The one place through which every screen of the main scene shows prompts and opens shared pages. May be asked
/// from any thread; what it shows changes on the main one. QML binds to `shown`, the pages that are shown:
/// `PromptBox { isOpen: pages.shown.includes("ProtmptPage") }`.
class EditorPages : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QStringList shown READ shown NOTIFY shownChanged)
    Q_PROPERTY(QString prompt READ prompt NOTIFY textsChanged)
    Q_PROPERTY(QString landscapePrompt READ landscapePrompt NOTIFY textsChanged)
    Q_PROPERTY(QString pianoPrompt READ pianoPrompt NOTIFY textsChanged)
    Q_PROPERTY(QString notice READ notice NOTIFY textsChanged)
    Q_PROPERTY(ButtonLook buttonLook READ buttonLook NOTIFY buttonLookChanged)
public:
    static inline EditorPages *instance = nullptr; ///< null outside the main scene
    static inline bool IsOpenSingMusicPage = false;
    static inline int BleNum = 0;  ///< 1 while the work player is open
    static inline int BleSing = 0; ///< 1 while a song page is open

    /// How the floating piano button looks: on the home pages, over a video, over a song.
    enum ButtonLook { HomeLook, VideoLook, SongLook };
    Q_ENUM(ButtonLook)

    /// The app-wide prompt; stays until the user closes it. A second call replaces the text.
    Q_INVOKABLE void OnProtmptPageShow(const QString &text);
    Q_INVOKABLE void HintHide2() { hide("ProtmptPage"); }
    /// The same over a landscape page.
    Q_INVOKABLE void OnHorizontalScreenProtmptPage(const QString &text);
    Q_INVOKABLE void OnHorizontalScreenProtmptPageHide() { hide("HorizontalScreenProtmptPage"); }
    /// The small piano prompt, and its end 1.5 s later.
    Q_INVOKABLE void OnBlePromptBoxPageShow(const QString &text);
    Q_INVOKABLE void OnBlePromptBoxPageHide();
    /// The short-lived notice: shown with this text until IntentHide, about a second later.
    Q_INVOKABLE void IntentShow(const QString &text);
    Q_INVOKABLE void IntentHide() { hide("IntentPrompt"); }
    /// Parks the floating piano button out of sight, and brings it back.
    Q_INVOKABLE void OnBluetoothShow() { hide("Bluetooth"); }
    Q_INVOKABLE void OnBluetoothHide() { show("Bluetooth"); }
    /// The button's look over a song or a video, and the one of the home pages.
    Q_INVOKABLE void OnBleButtonOpen();
    Q_INVOKABLE void OnBleButtonClose();

    // The shared pages
    Q_INVOKABLE void Show() { show("BlankPromptBox"); }
    Q_INVOKABLE void Hide() { hide("BlankPromptBox"); }
    Q_INVOKABLE void shows();
    Q_INVOKABLE void hides() { hide("SingMusicPage"); }
    Q_INVOKABLE void basicShow() { show("basicPage"); }
    Q_INVOKABLE void basicHide() { hide("basicPage"); }
    Q_INVOKABLE void startShow() { show("StartBasicPage"); }
    Q_INVOKABLE void startHide() { hide("StartBasicPage"); }
    Q_INVOKABLE void MessShow() { show("Mess"); }
    Q_INVOKABLE void MessHide() { hide("Mess"); }
    Q_INVOKABLE void SubmitShow() { show("teachSubmitPage"); }
    Q_INVOKABLE void SubmitHide() { hide("teachSubmitPage"); }
    Q_INVOKABLE void CommentShow() { show("removeCommentPage"); }
    Q_INVOKABLE void CommentHide() { hide("removeCommentPage"); }
    Q_INVOKABLE void studioShow() { show("studioPage"); }
    Q_INVOKABLE void studioHide() { hide("studioPage"); }
    Q_INVOKABLE void RoomShow() { show("RoomPrompt"); }
    Q_INVOKABLE void RoomHide() { hide("RoomPrompt"); }
    Q_INVOKABLE void ReCreationShow() { show("RemoveCreationPage"); }
    Q_INVOKABLE void ReCreationHide() { hide("RemoveCreationPage"); }
    Q_INVOKABLE void SumitShowsPage() { show("SubmitPage"); }
    Q_INVOKABLE void SumitHidePage() { hide("SubmitPage"); }
    Q_INVOKABLE void PictureMapShow() { show("PictureMapPage"); }
    Q_INVOKABLE void PictureMapHide() { hide("PictureMapPage"); }
    Q_INVOKABLE void ImageShow() { show("LoadImageData"); }
    Q_INVOKABLE void ImageHide() { hide("LoadImageData"); }
    Q_INVOKABLE void FriendPageShow() { show("FriendPage"); }
    Q_INVOKABLE void FriendPageHide() { hide("FriendPage"); }
    Q_INVOKABLE void LiveStreamPageShow();
    Q_INVOKABLE void LiveStreamPageHide();
    Q_INVOKABLE void WindownsWorksPageShow() { show("WindownsWorksPage"); }
    Q_INVOKABLE void WindownsWorksPageHide() { hide("WindownsWorksPage"); }
    Q_INVOKABLE void TeachWorkShow() { show("TeachWorkChild"); }
    Q_INVOKABLE void TeachWorkHide() { hide("TeachWorkChild"); }
    Q_INVOKABLE void CommentRemoveShow() { show("CommentRemove"); }
    Q_INVOKABLE void CommentRemoveHide() { hide("CommentRemove"); }
    Q_INVOKABLE void CreatePulishShow() { show("CreatePulish"); }
    Q_INVOKABLE void CreatePulishHide() { hide("CreatePulish"); }
    Q_INVOKABLE void CreatePlayShow() { show("CreatePlay"); }
    Q_INVOKABLE void CreatePlayHide() { hide("CreatePlay"); }
    Q_INVOKABLE void OnBg2Open() { show("Bg2"); }
    Q_INVOKABLE void OnBg2Close() { hide("Bg2"); }
    Q_INVOKABLE void CreatePageShow(bool active) { set("CreatePage", active); }
    Q_INVOKABLE void CreateRemovePageShow(bool active) { set("CreateRemovePage", active); }
    Q_INVOKABLE void CreatePromptPageShow(bool Active) { set("CreatePromptPage", Active); }
    Q_INVOKABLE void CollectSetPageShow(bool Active) { set("CollectSetPage", Active); }
    Q_INVOKABLE void OnClosezhibo() { hide("zhibo"); }
    Q_INVOKABLE void OnCloselvl() { hide("lvl"); }
    Q_INVOKABLE void Ongeren() { hide("gerenxinxi"); }
    Q_INVOKABLE void NowPersonPracticeShow() { show("NowPersonPractice"); }
    Q_INVOKABLE void NowPersonPracticeHide() { hide("NowPersonPractice"); }
    Q_INVOKABLE void HistoryUserShow() { show("HistoryUser"); }
    Q_INVOKABLE void HistoryUserHide() { hide("HistoryUser"); }

    /// Listens to the connection manager's prompts, or no longer.
    void Init_event();
    void Remove_event() { pianoPrompts.reset(); }
    /// The piano has come or gone: what plays on it is paused.
    void deal_prompTmessage(const QString &messge);

    QStringList shown() const { return pages; }
    QString prompt() const { return promptText; }
    QString landscapePrompt() const { return landscapeText; }
    QString pianoPrompt() const { return pianoText; }
    QString notice() const { return noticeText; }
    ButtonLook buttonLook() const { return look; }

    void Awake() override;
    void onDestroy() override;

signals:
    void shownChanged();
    void textsChanged();
    void buttonLookChanged();

private:
    void show(const char *page) { set(page, true); }
    void hide(const char *page) { set(page, false); }
    static void set(const char *page, bool shown);
    static void showText(const char *page, QString EditorPages::*place, const QString &text);
    void setLook(ButtonLook now);
    QStringList pages{QStringLiteral("Bluetooth")};
    QString promptText, landscapeText, pianoText, noticeText;
    ButtonLook look = HomeLook;
    int pianoTexts = 0; // a delayed end belongs to one of them
    base::Subscription pianoPrompts;
};
