/*
 * Builds small QML scenes on a WidgetStage, lets time pass and reads pixels or properties back;
 * the spectrum is tested on a bare object instead. Where something is timed, the checks stand
 * shortly before and after the limit, so being early fails as well as being late. Each test has
 * its own stage, but `TextSlide::Index`, the Device and the Design are shared.
 */
#include "engine/effects/AudioVisualization.h"
#include "engine/effects/TextSlide.h"
#include "testing/WidgetStage.h"

#include <numbers>

static bool isNear(QColor a, QColor b)
{
    // The differences are summed, so one channel alone may be off by 29.
    return std::abs(a.red() - b.red()) + std::abs(a.green() - b.green()) + std::abs(a.blue() - b.blue()) < 30;
}

TEST(TextColorExt, ColoursTheShapeOfAnyItem)
{
    WidgetStage stage;
    stage.show(R"(color: "white"
        Rectangle { id: disc; width: 200; height: 200; radius: 100; color: "red"; TextColorExt { id: effect; color: "blue" } })");
    const auto expectAfter = [&](const char *change, const QList<std::pair<QPoint, QColor>> &pixels) {
        stage.eval(change);
        // The effect's new shape comes from a grab that finishes later, so some frames must pass
        // before the screen is read.
        stage.run(0.1);
        const QImage screen = stage.window.grabWindow();
        for (const auto &[at, colour] : pixels)
            EXPECT_TRUE(isNear(screen.pixelColor(at), colour)) << change << ": " << screen.pixelColor(at).name().toStdString();
    };
    // The gradient peaks at y = 100. At y = 2 it is only about 2 % blue, which still passes as
    // red. The point (10, 30) is 114 from the centre, outside the radius of 100, and must stay
    // white.
    expectAfter("0", {{{100, 2}, Qt::red}, {{100, 100}, Qt::blue}, {{100, 197}, Qt::red}, {{10, 30}, Qt::white}});
    expectAfter("effect.isMid = false", {{{100, 2}, Qt::blue}, {{100, 197}, Qt::red}});
    expectAfter("effect.mDirection = TextColorExt.Horizontal", {{{2, 100}, Qt::red}, {{197, 100}, Qt::blue}});
    // The corner belongs to the item only while it is square. Both checks fail unless a change of
    // `radius` leads to a new shape.
    expectAfter("disc.radius = 0", {{{197, 2}, Qt::blue}});
    expectAfter("disc.radius = 100", {{{197, 2}, Qt::white}});
}

TEST(Banner, SlidesEveryFourSecondsTheWayThatASwipeChose)
{
    // Must come before the scene is built, as a new TextSlide copies its current item from the
    // shared index.
    TextSlide::Index = 0;
    WidgetStage stage;
    stage.show(R"(Banner { id: banner; width: 1000; Item { id: a } Item { id: b } Item { id: c } })");
    stage.run(3.8);
    EXPECT_EQ(stage.number("banner.current"), 0);
    stage.run(0.4);
    EXPECT_EQ(stage.number("banner.current"), 1);
    EXPECT_LT(stage.number("a.parent.x"), 0);

    // A swipe by -500 makes the next slide go to the right, but does not bring it on: the current
    // item stays 1 until the rest is over.
    stage.drag({800, 100}, {300, 100});
    EXPECT_EQ(stage.number("banner.current"), 1);
    ASSERT_TRUE(stage.waitFor([&] { return stage.number("banner.current") == 2; }, 0.016));
    stage.run(0.2);
    EXPECT_GT(stage.number("b.parent.x"), 0);
    // Long enough for one more slide, from item 2 round to item 0, and for its movement to end,
    // but too short for a second.
    stage.run(5);
    EXPECT_EQ(stage.text("[a.visible, b.visible, c.visible, a.parent.x].join()"), "true,false,false,0");

    stage.eval("banner.automatic = false");
    // Longer than the rest of four seconds, so an automatic slide would show up here.
    stage.run(5);
    EXPECT_EQ(stage.number("banner.current"), 0);
}

TEST(Headdispose, GreysTheRestAndIsTouchedOnItsDisc)
{
    WidgetStage stage;
    stage.show(R"(Headdispose {
        id: head; property int taps; y: 100; width: 400; height: 300; showPercent: 0.5; accurateRaycast: true
        TapHandler { onTapped: head.taps++ }
    })");
    const QImage screen = stage.window.grabWindow();
    // The item's centre is (200, 250). Both pixels lie 195 from it, just inside the radius of 200:
    // the one above in the bright half, the one below in the grey half.
    EXPECT_GT(screen.pixelColor(200, 55).red(), 220);
    EXPECT_LT(screen.pixelColor(200, 445).red(), 70);
    // Within the item's rectangle but about 236 from its centre, so off the disc. The second tap
    // is 140 away and counts.
    stage.tap(QPointF(10, 110));
    EXPECT_EQ(stage.number("head.taps"), 0);
    stage.tap(QPointF(200, 110));
    EXPECT_EQ(stage.number("head.taps"), 1);
}

TEST(AudioVisualization, AToneRaisesItsBarWhichSinksSlowly)
{
    WidgetStage stage;
    AudioVisualization view;
    QList<qreal> tone;
    // Twenty full turns in one window of 256 samples put the tone exactly on bin 20.
    for (int n = 0; n < 1000; ++n)
        tone += 0.5 * std::sin(2 * std::numbers::pi * 20 * n / AudioVisualization::Window);
    view.setSamples(tone);
    stage.frame();
    // The gain of bin 20 is 20 * 20 * 0.5 + 50 = 250, the amplitude 0.5, and 0.35875 the mean of
    // the window: about 44.8.
    EXPECT_NEAR(view.bars()[20], 250 * 0.5 * 0.35875, 0.1);
    EXPECT_LT(view.bars()[30], 0.1);
    const float peak = view.bars()[20];
    // Silence drops the line to 0 at once, while the bar may lose just one frame's 0.5.
    view.setSamples({});
    stage.frame();
    EXPECT_FLOAT_EQ(view.bars()[20], peak - 0.5f);
}

TEST(SmallEffects, DriftEndsBeyondTheEdgeAndHoverZooms)
{
    WidgetStage stage;
    stage.show(R"(
        Item { id: lane; WindomAnimate { x: 100; Item { width: 100 } } }
        Item { id: zoomed; width: 100; height: 100; UIAnimation {} })");
    // The child's right edge starts at 100 + 100 = 200 and has to reach -200: 400 pixels at the
    // default 100 a second take 4 seconds.
    stage.run(3.8);
    EXPECT_EQ(stage.number("lane.children.length"), 1);
    stage.run(0.4);
    EXPECT_EQ(stage.number("lane.children.length"), 0);

    for (auto [x, scale] : {std::pair{50.0, 1.2}, {500.0, 1.0}}) {
        QMouseEvent hover(QEvent::MouseMove, {x, 50}, {x, 50}, Qt::NoButton, {}, {});
        QCoreApplication::sendEvent(&stage.window, &hover);
        EXPECT_EQ(stage.number("zoomed.scale"), scale);
    }
}

TEST(DesignScaler, RulesAndNamedLayouts)
{
    const struct {
        const char *settings;
        // Expected are the ratios of screen to reference size. In the first row 1600 / 1242 =
        // 1.2882 and 2560 / 2688 = 0.9524. ByWidthUnlessWide takes the second ratio for 1600 x
        // 2560, but the first for 1080 x 2340, which is slightly narrower than the reference.
        QSize screen;
        double w, h, u;
    } cases[] = {
        {"rule: DesignScaler.ByWidth", {1600, 2560}, 1.2882, 0.9524, 1.2882},
        {"rule: DesignScaler.ByWidthUnlessWide", {1600, 2560}, 1.2882, 0.9524, 0.9524},
        {"rule: DesignScaler.ByWidthUnlessWide", {1080, 2340}, 0.8696, 0.8705, 0.8696},
        {"layout: 'BLE_Sure'", {1194, 834}, 0.5, 0.5, 0.5},
        {"layout: 'Sure'", {2688, 1668}, 1, 1, 1},
        {"layout: 'Sure'", {1344, 621}, 0.5, 0.3723, 0.5},
        {"layout: 'ColorAdaptation'", {4032, 1688}, 1.5, 1.012, 1},
        {"layout: 'Quit.keys'", {2688, 1242}, 1.1361, 1, 1.1361},
    };
    WidgetStage stage;
    for (const auto &c : cases) {
        // Set before the scene is shown, so that each DesignScaler starts from the values of its
        // own row.
        Device::get().setScreen(c.screen);
        Design::get().setSize({1242, 2688});
        stage.show(QByteArray("DesignScaler { id: fit; ") + c.settings + " }");
        EXPECT_NEAR(stage.number("fit.w"), c.w, 1e-4) << c.settings;
        EXPECT_NEAR(stage.number("fit.h"), c.h, 1e-4) << c.settings;
        EXPECT_NEAR(stage.number("fit.u"), c.u, 1e-4) << c.settings;
    }
}
