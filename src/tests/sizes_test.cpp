// Whether hands and eyes get what they need: the smallest touch target and the smallest text of the pages that are used at
// the piano, on a phone, a small phone and a tablet.
#include "engine/Device.h"
#include "live/room/LliveBroadcasting.h"
#include "live/tab/tests/LiveSchool.h"
#include "practice/falling/tests/FallingGame.h"
#include "practice/staff/tests/MusicStand.h"
#include "testing/TestGallery.h"
#include "works/editor/tests/Studio.h"

#include <gtest/gtest.h>

namespace {

constexpr double LeastTargetDp = 44, LeastTextSp = 12;

/// What answers to a finger: its drawn rectangle, the larger one in which it takes touches, and what its lists and panels
/// let through of that, all in the window's pixels.
struct Target {
    const QQuickItem *item;
    QRectF drawn, reach, view;

    bool answersAt(QPointF point) const { return view.contains(point) && reach.contains(point); }
};

bool isTarget(const QQuickItem *item)
{
    if (item->inherits("PressBase"))
        return !item->property("busy").toBool();
    if (item->inherits("QQuickMouseArea"))
        return item->property("acceptedButtons").toInt() != Qt::NoButton;
    return std::ranges::any_of(item->children(), [](auto *child) { return child->inherits("QQuickTapHandler"); });
}

struct Sizes {
    struct Text {
        QString words;
        double px;
    };
    std::vector<Target> targets; ///< in the order in which they are drawn
    std::vector<Text> texts;     ///< icons aside

    explicit Sizes(QQuickWindow &window) { look(window.contentItem(), QRectF({}, window.size())); }

    void look(const QQuickItem *item, QRectF view)
    {
        if (!item->isVisible() || item->opacity() == 0)
            return;
        const QRectF drawn = item->mapRectToScene(item->boundingRect());
        if (isTarget(item)) {
            if (drawn.contains(QRectF({}, item->window()->size()))) // another page, or a box over it
                texts.clear();
            const double reach = item->property("reach").toDouble();
            targets.push_back({item, drawn, drawn.adjusted(-reach, -reach, reach, reach), view});
        }
        const QString text = item->property("text").toString();
        const bool isIcon = QByteArray(item->metaObject()->className()).startsWith("Icon_");
        if (item->inherits("QQuickText") && !text.isEmpty() && !isIcon && view.contains(drawn.center()))
            texts.push_back(
                {text, item->property("font").value<QFont>().pixelSize() * item->mapRectToScene({0, 0, 1, 1}).height()});
        if (item->clip())
            view &= drawn;
        QList<QQuickItem *> children = item->childItems();
        std::ranges::stable_sort(children, {}, &QQuickItem::z);
        for (const QQuickItem *child : children)
            look(child, view);
    }
    const Target *at(QPointF point) const
    {
        const auto found =
            std::find_if(targets.rbegin(), targets.rend(), [&](const Target &target) { return target.answersAt(point); });
        return found == targets.rend() ? nullptr : &*found;
    }
    /// How far the finger may miss the middle before something else answers: the shorter of both ways across. Nothing for a
    /// target that is covered or half scrolled away.
    std::optional<double> acrossPx(const Target &target) const
    {
        const QPointF middle = target.drawn.center();
        if (const double drawn = std::min(target.drawn.width(), target.drawn.height()); drawn > 300)
            return drawn; // a ground, with other targets on it
        const QRectF onScreen = target.drawn & QRectF({}, target.item->window()->size());
        if (!target.view.adjusted(-1, -1, 1, 1).contains(onScreen) || at(middle) != &target)
            return {};
        const auto way = [&](QPointF step) {
            double length = 0;
            while (at(middle + (length + 0.5) * step) == &target)
                length += 0.5;
            return length;
        };
        return std::min(way({1, 0}) + way({-1, 0}), way({0, 1}) + way({0, -1}));
    }
};

QString nameOf(const QQuickItem *item)
{
    for (; item; item = item->parentItem())
        for (const char *name : {"text", "hint", "title", "name", "objectName"})
            if (const QString words = item->property(name).toString(); !words.isEmpty())
                return QString(item->metaObject()->className()).section('_', 0, 0) + ' ' + words;
    return "a control without a name";
}

struct Walk : LiveSchool {
    Walk() : LiveSchool({.telephone = telephoneOf(1), .messaging = true}) {}

    /// The page as it stands now on the three screens.
    void measure(const QString &page)
    {
        const QSize before = Device::get().screen();
        for (const QSize upright : {QSize(1080, 2340), QSize(720, 1280), QSize(1600, 2560)}) {
            Device::get().setScreen(before.width() > before.height() ? upright.transposed() : upright);
            run(0.4);
            settle();
            shot(QString("%1-%2").arg(page).arg(upright.width()));
            const Sizes sizes(window());
            const double dp = Device::get().dp();
            double least = 1000;
            QString smallest;
            for (const Target &target : sizes.targets)
                if (const auto px = sizes.acrossPx(target); px && *px / dp < least) {
                    least = *px / dp;
                    smallest = nameOf(target.item);
                }
            const auto text = std::ranges::min(sizes.texts, {}, &Sizes::Text::px);
            std::printf("%-18s %4d x %4d  target %5.1f dp (%s)  text %4.1f sp (%s)\n", qPrintable(page), window().width(),
                        window().height(), least, qPrintable(smallest), text.px / dp, qPrintable(text.words));
            EXPECT_GE(least, LeastTargetDp - 0.5)
                << page.toStdString() << ' ' << upright.width() << ": " << smallest.toStdString();
            EXPECT_GE(text.px / dp, LeastTextSp - 0.1)
                << page.toStdString() << ' ' << upright.width() << ": " << text.words.toStdString();
        }
        Device::get().setScreen(before);
        run(0.4);
    }
    void leave(const char *scene)
    {
        Scenes::get().unload(scene);
        Scenes::get().setShown(SceneSwitch::MainScene, true);
        Device::get().setLandscape(false);
        run(0.3);
    }
};

}

TEST(Sizes, FingersAndEyesFindWhatTheyNeedOnEveryScreen)
{
    Walk walk;
    walk.connectPiano();
    const QByteArray score = music::engrave(*music::pieceOf("QF0024"));

    for (const char *tab : {"SquarePage", "Musics", "MessPage", "Set"}) {
        Pages::get().open(tab);
        walk.measure(tab);
    }
    for (const char *page : {"SingMusicPage", "jiaochengChild", "CreatePage", "SetMessPage", "AddFriendUI", "Report"}) {
        Pages::get().open(page);
        walk.measure(page);
        Pages::get().close(page);
    }
    Pages::get().open("ble");
    walk.measure("piano");
    ASSERT_TRUE(walk.tap("帮助"));
    walk.measure("piano-help");
    walk.back();
    Pages::get().close("ble");
    Pages::get().open("PianoNetzwerkeinstellungen");
    walk.measure("piano-wifi");
    Pages::get().close("PianoNetzwerkeinstellungen");

    MusicStand::chooseSong(SingDetails::Automatic, score.toStdString());
    Scenes::get().setShown(SceneSwitch::MainScene, false);
    Scenes::get().loadOnTop("game4");
    ASSERT_TRUE(walk.waitFor("播放"));
    walk.measure("practice");
    ASSERT_TRUE(walk.tap("设置"));
    walk.measure("practice-settings");
    ASSERT_TRUE(walk.tap("力度设置"));
    walk.measure("practice-forces");
    ASSERT_TRUE(walk.tap("完成") && walk.tap("关闭练习设置"));
    while (UIManger::LocalObject->phase() != UIManger::Over)
        UIManger::LocalObject->downClick();
    walk.measure("practice-result");
    Pages::get().open("ble");
    walk.measure("piano-turned");
    Pages::get().close("ble");
    walk.leave("game4");

    auto *game = enterFallingGame(walk, score, SingDetails::Follow, "小星星变奏曲");
    ASSERT_TRUE(game);
    walk.measure("falling");
    walk.leave("game3");

    RecordVideoWorks::DeleteVideo = true;
    CreationPosters::PlayCreation = std::optional<Drafts::Work>();
    EditorPages::BG->startRoutine(game5::enter());
    ASSERT_TRUE(walk.waitFor("无视频录制"));
    walk.measure("editor-mode");
    ASSERT_TRUE(walk.tap("无视频录制"));
    walk.measure("editor");
    walk.leave("game5");

    walk.openRoom(1, "晚间练琴");
    Pages::get().open(LliveBroadcasting::PageName);
    walk.measure("class-setup");
    ASSERT_TRUE(walk.tap("开启直播") && walk.waitFor([&] { return walk.cloud.room.has_value(); }));
    emit walk.cloud.entered("127.0.0.1", 1);
    walk.cloud.show("", TestGallery::picture(1, {640, 480}));
    ASSERT_TRUE(walk.waitFor("说点什么…"));
    walk.measure("class");
}
