#pragma once
#include "engine/BackHandler.h"
#include "engine/SceneScript.h"
#include "engine/Statics.h"
#include "webapi/ExcelAccess.h"

/// The home screen: its tabs and the big pages behind them. The ways within the song library are LibraryPages.
class MusicSelect : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int tab READ tab NOTIFY tabChanged)
public:
    static inline Flag once;                     ///< the app's first run: ask for the permissions soon
    static inline Flag isHeadUpdate;             ///< the user's head picture has changed
    static inline UserStatic<QList<Menu>> Menus; ///< the homework cards
    static inline SceneStatic<int> delayTime;

    // Between the tabs and their pages
    static inline Flag ReturnFistPage; ///< asks for the first page
    static inline Flag isStartCom;     ///< the first page has been opened: its square shows all works
    static inline Flag MyInformation;  ///< the Me tab has been opened: load the personal information

    // The tabs
    Q_INVOKABLE void MusicPage();
    Q_INVOKABLE void SquarePage();
    Q_INVOKABLE void ZhiboPage();
    Q_INVOKABLE void MessagePage();
    Q_INVOKABLE void SetClick();

    // Pages over the present big page
    Q_INVOKABLE void CreateCentronClick();
    Q_INVOKABLE void PersonScene();

    // What they are made of; other screens use them to come back to a page.
    Q_INVOKABLE void LeftButton(int num);
    Q_INVOKABLE static void ButtonBigScenePage(const QString &name);
    /// This page alone over the present big page, or none.
    Q_INVOKABLE static void ButtonScene(const QString &name);

    /// 1 in the frame after a back swipe that no BackHandler has answered, else 0. For scripts that look every frame.
    Q_INVOKABLE int jugeTouch() const { return BackSwipe::unanswered; }

    /// Fetches the user's head picture into the cache, and raises isHeadUpdate. (Pictures that are shown do the first.)
    Q_INVOKABLE void HeadImageTime();
    /// Takes the short-lived notice away.
    Q_INVOKABLE static void Intent();
    /// Notes and logs a measured delay. Nothing measures one at present.
    static void PingTime(int time);

    int tab() const { return m_tab; }

    void Awake() override;
    void Start() override;
    void Update(double dt) override;
    void onDestroy() override;

signals:
    void tabChanged();

private:
    void showTab(int number, const QString &bigPage);
    int m_tab = 1;
};
