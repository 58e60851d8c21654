// Pages that are opened and closed in odd orders, also from within the calls that opening and closing make.
#include "engine/Pages.h"

#include "engine/SceneScript.h"
#include "engine/Scenes.h"
#include "testing/TestStage.h"

#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

#include <random>

/// Calls `meddle` at each step of its life.
class Meddler : public SceneScript {
    Q_OBJECT
public:
    // Shared by every instance, because the QML engine creates them and a test has no pointer to
    // hand a callback to.
    static inline std::function<void()> meddle;
    static inline int living = 0;

    // The count changes before act(), so whatever meddle does from here already sees the new
    // number.
    void Awake() override { ++living, act(); }
    void Start() override { act(); }
    void onDestroy() override { --living, act(); }
    // Invokable so that a page's QML can call it, and static so that signals can be connected to
    // it without an instance.
    Q_INVOKABLE static void act()
    {
        // Calling an empty std::function throws, and only one test sets meddle.
        if (meddle)
            meddle();
    }
};

struct PagesTest : testing::Test {
    TestStage stage;
    QTemporaryDir folder;
    Pages &pages = Pages::get();

    PagesTest() { qmlRegisterType<Meddler>("PagesTest", 1, 0, "Meddler"); }
    // The static callback holds references to locals of the test body. Clearing it here comes
    // before the stage is destroyed, so an onDestroy during that teardown finds nothing to call.
    ~PagesTest() { Meddler::meddle = nullptr; }

    QUrl write(const QString &name, const QByteArray &body)
    {
        QFile file(folder.filePath(name + ".qml"));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write("import QtQuick\nimport Engine\nimport PagesTest\n" + body);
        return QUrl::fromLocalFile(file.fileName());
    }
    bool showScene(const QByteArray &body)
    {
        Scenes::get().define("pages", write("scene", body));
        Scenes::get().load("pages");
        return stage.waitFor([] { return Scenes::get().isLoaded("pages"); });
    }
    QQuickItem *scene() { return Scenes::get().find("pages"); }
    /// The name of what has the keyboard once all has come to rest.
    QString onTop()
    {
        stage.run(0.4);
        // The focus item itself may be an unnamed inner part, so this climbs to the nearest named
        // ancestor. Without one the result is empty.
        for (auto *focus = stage.window.activeFocusItem(); focus; focus = focus->parentItem())
            if (!focus->objectName().isEmpty())
                return focus->objectName();
        return {};
    }
};

TEST_F(PagesTest, AnyOrderLeavesEachPageOpenOnceAtMost)
{
    // The page calls act() when it completes and at each change of isOpen or visible, so meddle
    // re-enters Pages while a page is still being opened or closed.
    const QString file = write("page", "Page { Meddler { id: m } onIsOpenChanged: m.act(); onVisibleChanged: m.act()\n"
                                       "Component.onCompleted: m.act() }")
                             .toString();
    // The names decide the kind below. The prefix test is case-sensitive, so "inTab" is not taken
    // for a tab.
    const QStringList names{"tab1", "tab2", "tab3", "inTab", "screen1", "screen2", "kept", "panel"};
    for (auto &name : names)
        Pages::define(name, file,
                      name.startsWith("tab") ? Pages::Tab
                      : name == "inTab"      ? Pages::InTab
                      : name == "panel"      ? Pages::Panel
                                             : Pages::Screen,
                      name == "kept" ? Pages::KeepsState : Pages::EndsWhenClosed);
    ASSERT_TRUE(showScene("Scene { id: s; tabArea: area; Item { id: area; anchors.fill: parent; visible: !s.covered } }"));
    // One tab is open before the random calls begin, and anything() never closes a tab by name.
    // That is why the check below can demand exactly one.
    pages.open("tab1");

    // A fixed seed gives the same numbers on each run, so a failing round can be repeated.
    std::mt19937 random(9);
    auto anything = [&] {
        const QString name = names[random() % names.size()];
        // A tab is always opened. Another name is opened half of the time, closed a quarter of the
        // time, and otherwise the call is goBack().
        if (random() % 2 || name.startsWith("tab"))
            pages.open(name);
        else if (random() % 2)
            pages.close(name);
        else
            BackHandler::goBack();
    };
    int meddlingsLeft = 0;
    Meddler::meddle = [&] {
        // The budget drops before anything() runs, so nested calls see the smaller number and the
        // recursion ends. With 3 left, at most three more calls follow, nested or in turn.
        if (random() % 3 == 0 && meddlingsLeft-- > 0)
            anything();
    };
    // Pages outlives this test. The connections end with the listener, which is destroyed before
    // the locals they refer to.
    QObject listener;
    QObject::connect(&pages, &Pages::changed, &listener, &Meddler::act);
    QObject::connect(&pages, &Pages::closed, &listener, &Meddler::act);
    QObject::connect(&pages, &Pages::opened, &listener, [&](const QString &name) {
        // Checked before act(), which may close this very page.
        EXPECT_TRUE(pages.isOpen(name)) << name.toStdString();
        Meddler::act();
    });

    for (int round = 0; round < 3000 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        meddlingsLeft = 3;
        anything();
        // A step of 0 to 299 stays below the 300 used for settling, so the next round can strike
        // in the middle of a change.
        stage.driver.step(int(random() % 300));
        FrameClock::get().step(0.016);
        stage.events();
        // Only rounds 0, 10, 20 and so on are checked, so unsettled changes pile up in between.
        if (round % 10)
            continue;
        // With no budget left, the signals sent while settling set off no further calls.
        meddlingsLeft = 0;
        stage.driver.step(300);
        stage.events();
        QStringList open;
        int made = 0;
        for (auto *page : scene()->findChildren<PageBase *>()) {
            const QString name = page->property("pageName").toString();
            const bool isOpen = page->property("isOpen").toBool();
            ++made;
            if (isOpen)
                open += name;
            EXPECT_EQ(page->property("presence").toReal(), isOpen ? 1 : 0) << name.toStdString();
            // A closed page may still exist only if it is a tab or keeps its state.
            EXPECT_TRUE(isOpen || name == "kept" || name.startsWith("tab")) << name.toStdString() << " is left over";
        }
        // The filter is case-sensitive too: "inTab" does not contain "tab" and is not counted.
        EXPECT_EQ(open.filter("tab").size(), 1);
        // removeDuplicates() returns how many entries it removed, so 0 means that no page is open
        // twice.
        EXPECT_EQ(open.removeDuplicates(), 0);
        // Each page holds one Meddler, so a difference means a page that lives on outside the
        // scene, or one whose script was not ended.
        EXPECT_EQ(Meddler::living, made);
        EXPECT_TRUE(pages.top() && pages.top()->isVisible());
    }
}

TEST_F(PagesTest, ABoxLiesOverItsOwnPageAndEndsWithIt)
{
    // The box is open from the start, without a call to open it. Its Meddler shows through the
    // living count whether the box exists.
    const QByteArray asking = "Page { PromptBox { objectName: 'box'; isOpen: true; Meddler {} } }";
    Pages::define("asks", write("asks", asking).toString());
    Pages::define("keeps", write("keeps", asking).toString(), Pages::Screen, Pages::KeepsState);
    ASSERT_TRUE(showScene("Scene {}"));

    pages.open("asks");
    EXPECT_EQ(Meddler::living, 1);
    EXPECT_EQ(onTop(), "box");
    pages.close("asks");
    // Read without running the stage first: the box has to be gone when close() returns.
    EXPECT_EQ(Meddler::living, 0);

    // The second pass checks that a page that kept its state shows its box again.
    for (int opening = 0; opening < 2; ++opening) {
        pages.open("keeps");
        EXPECT_EQ(onTop(), "box");
        pages.close("keeps");
        EXPECT_EQ(onTop(), "");
    }
}

TEST_F(PagesTest, APageLiesOverTheSheetAndBoxThatItWasOpenedFrom)
{
    Pages::define("help", write("help", "Page { objectName: 'page' }").toString());
    ASSERT_TRUE(showScene(R"(Scene {
        PromptBox { objectName: 'box'; refuse: 'no' }
        Sheet { id: sheet; objectName: 'sheet'; BackHandler { enabled: sheet.isOpen; onBack: sheet.close() } } })"));
    // The sheet opens first and the box over it, so Back must uncover them in the reverse order,
    // after the page.
    for (auto *name : {"sheet", "box"})
        QMetaObject::invokeMethod(scene()->findChild<QQuickItem *>(name), "open");
    pages.open("help");
    for (auto *top : {"page", "box", "sheet"}) {
        EXPECT_EQ(onTop().toStdString(), top);
        stage.key(Qt::Key_Back);
    }
}

TEST_F(PagesTest, NeitherTabNorADoubleTapReachesWhatIsCovered)
{
    ASSERT_TRUE(showScene(R"(Scene {
        id: s
        property int reached: 0
        PushButton { objectName: 'below'; onClicked: ++s.reached }
        Sheet { id: sheet; objectName: 'sheet'; PushButton { objectName: 'back'; onClicked: sheet.close() } }
        PromptBox { objectName: 'box'; PushButton { objectName: 'inBox' } } })"));
    auto item = [&](const char *name) { return scene()->findChild<QQuickItem *>(name); };
    for (auto *name : {"sheet", "box"}) {
        QMetaObject::invokeMethod(item(name), "open");
        ASSERT_EQ(onTop(), name);
        // In the first pass the box is hidden and focus stays where opening the sheet put it. In
        // the second it starts on the button inside the box.
        if (item("box")->isVisible())
            item("inBox")->forceActiveFocus();
        for (int key : {Qt::Key_Tab, Qt::Key_Backtab})
            for (int press = 0; press < 4; ++press) {
                stage.key(key);
                // isAncestorOf() is false for null and for the item itself, so focus must be on
                // something inside.
                EXPECT_TRUE(item(name)->isAncestorOf(stage.window.activeFocusItem())) << name;
            }
    }
    QMetaObject::invokeMethod(item("box"), "close");
    stage.run(0.5);
    // The first tap closes the sheet through its button. The second lands on the same spot 0.1
    // later and must not click the button below.
    stage.tap({50, 50});
    stage.run(0.1);
    stage.tap({50, 50});
    EXPECT_FALSE(item("sheet")->property("isOpen").toBool());
    EXPECT_EQ(scene()->property("reached"), 0);
}

#include "pages_test.moc"
