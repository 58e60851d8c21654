#pragma once
#include "engine/BackHandler.h"
#include "engine/SceneScript.h"
#include "webapi/ExcelAccess.h"

/// The home screen: its tabs, the big pages behind them, the sub-pages that slide in over a big page. QML shows the
/// pages by their names. A new main scene starts with fresh statics, except `once`.
class MusicSelect : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int tab READ tab NOTIFY changed)
    Q_PROPERTY(QString bigPage READ bigPage NOTIFY changed)
    Q_PROPERTY(QString subPage READ subPage NOTIFY changed)
    Q_PROPERTY(QString label READ label NOTIFY changed)
    Q_PROPERTY(bool Guid MEMBER Guid NOTIFY changed)
    Q_PROPERTY(QString userName READ userName NOTIFY userChanged)
    Q_PROPERTY(QString userTelephone READ userTelephone NOTIFY userChanged)
    Q_PROPERTY(QString userHead READ userHead NOTIFY userChanged)
public:
    static inline bool once = false;         ///< the app's first run: ask for the permissions soon
    static inline int pagenum = 0;           ///< the `sum` to go back to
    static inline bool IsSousuo = false;     ///< the library's search is open
    static inline int DataSum = 0;           ///< 0 until the catalogue has been asked for
    static inline bool isStarLoccal = false; ///< asks MusicDataLoads for the catalogue
    static inline QString MusicTypeName;     ///< asks the category grid for this category
    static inline bool isHeadUpdate = false; ///< the user's head picture has changed
    static inline QList<Menu> Menus;         ///< the homework cards
    /// What is taken out of a song's title to make its folder's name.
    static const QStringList str;

    int sum = 0; ///< the sub-page of the library that the user is in

    // The tabs
    Q_INVOKABLE void MusicPage();
    Q_INVOKABLE void SquarePage();
    Q_INVOKABLE void ZhiboPage();
    Q_INVOKABLE void MessagePage();
    Q_INVOKABLE void SetClick();

    // The sub-pages
    Q_INVOKABLE void yuquALLClick();
    Q_INVOKABLE void wodeyuequClick();
    Q_INVOKABLE void sousuoClick();
    Q_INVOKABLE void ShowAllPop() { openCategory(3, "MusicTagpop", "pop-hits"); }
    Q_INVOKABLE void ShowAllClassical() { openCategory(4, "MusicTagclass", "classical-music"); }
    Q_INVOKABLE void ShowAllFilm() { openCategory(5, "MusicTagfilm", "film-tv"); }
    Q_INVOKABLE void ShowPopular() { openCategory(6, "", "most-popular"); }
    Q_INVOKABLE void ShowAllGames() { openCategory(7, "MusicTaggame", "games"); }
    Q_INVOKABLE void ShowAllAsianPop() { openCategory(8, "MusicTagasgain", "asian-pop"); }
    Q_INVOKABLE void ShowAllAutoPlay() { openCategory(12, "MusicTagauto", "autoplay"); }
    Q_INVOKABLE void jichuzhishiClick();
    Q_INVOKABLE void CreateCentronClick();
    Q_INVOKABLE void PersonScene();
    /// Back to the big page below.
    Q_INVOKABLE void closeSubPage();

    // What they are made of; other screens use them to come back to a page.
    Q_INVOKABLE void LeftButton(int num);
    Q_INVOKABLE void ButtonBigScenePage(const QString &name);
    Q_INVOKABLE void ButtonScene(const QString &name);
    Q_INVOKABLE void TypeMusic(const QString &name);

    /// 1 in the frame after a back swipe that no BackHandler has answered, else 0. For scripts that look every frame.
    Q_INVOKABLE int jugeTouch() const { return BackSwipe::unanswered; }
    /// Asks for the device's permissions, one after the other.
    void GetPermission();

    int tab() const { return shownTab; }
    QString bigPage() const { return page; }
    QString subPage() const { return below == page ? sub : QString(); }
    QString label() const { return category; }
    QString userName() const;
    QString userTelephone() const;
    QString userHead() const;

    void Awake() override;
    void Start() override;
    void Update(double dt) override;
    void onDestroy() override;

signals:
    void changed();
    void userChanged();
    /// A sub-page has been opened, perhaps the one that is shown: it slides in.
    void subPageOpened();

private:
    void openCategory(int number, const char *label, const char *key);
    void openSub(int number, const char *label, const char *name);
    void beginUser();
    QString page, sub, category;
    QString below; // the big page that the sub-page lies on
    int shownTab = 1;
    bool Guid = false, fresh = true;
};
