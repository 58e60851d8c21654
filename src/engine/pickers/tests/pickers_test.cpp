#include "engine/pickers/Calendar.h"
#include "engine/pickers/ScrollFlow.h"
#include "testing/WidgetStage.h"

#include <QtTest/qtesttouch.h>

TEST(DateChoice, StepsWithinItsRange)
{
    const QDate today(2026, 3, 10);
    const struct {
        bool past;
        QDate from;
        std::string steps; // capitals step up
        QDate to;
    } cases[] = {
        {true, today, "YMD", today},
        {true, today, "mmm", {2026, 1, 10}},
        {true, {2026, 3, 1}, "d", {2026, 3, 1}},
        {true, {2025, 12, 5}, "M", {2025, 1, 5}},
        {true, {2025, 4, 1}, "d", {2025, 4, 30}},
        {true, {2025, 1, 31}, "M", {2025, 2, 3}},
        {true, {2024, 2, 29}, "Y", {2025, 2, 1}},
        {true, {2025, 11, 5}, "Y", {2026, 3, 5}},
        {true, {2025, 11, 25}, "Y", today},
        {true, {1901, 1, 1}, "yym", {1900, 12, 1}},
        {false, today, "ymd", today},
        {false, today, "YmmmM", {2027, 1, 10}},
        {false, {2027, 1, 20}, "y", {2026, 3, 20}},
        {false, {2026, 3, 31}, "D", {2026, 3, 31}},
    };
    for (const auto &c : cases) {
        DateChoice choice(c.from, c.past ? QDate(1900, 1, 1) : today, c.past ? today : QDate(2126, 12, 31));
        for (char step : c.steps)
            choice.step(DateChoice::Column(std::string("ymd").find(char(std::tolower(step)))), std::isupper(step));
        EXPECT_EQ(choice.date().toString(Qt::ISODate).toStdString(), c.to.toString(Qt::ISODate).toStdString()) << c.steps;
    }

    const DateChoice choice(today, {1900, 1, 1}, today);
    EXPECT_EQ(choice.valueAt(DateChoice::Year, 1), 0);
    EXPECT_EQ(choice.valueAt(DateChoice::Month, -2), 1);
    EXPECT_EQ(choice.valueAt(DateChoice::Month, -3), 0);
    EXPECT_EQ(DateChoice({2025, 4, 30}, {1900, 1, 1}, today).valueAt(DateChoice::Day, 1), 1);
}

TEST(DateWheel, DragsAndTapsReachTheStatics)
{
    WidgetStage stage;
    stage.show("DateWheel { id: wheel }");
    const int year = Calendar::yearValue;
    stage.mouse(QEvent::MouseButtonPress, {100, 400});
    for (int y : {404, 435, 446, 449})
        stage.mouse(QEvent::MouseMove, QPointF(100, y));
    stage.mouse(QEvent::MouseButtonRelease, {100, 449});
    EXPECT_EQ(Calendar::yearValue, year - 2);
    const QPointF slot = Pupil::middleOf(stage.find(QString::number(year - 5)));
    stage.drag(slot, slot - QPointF(0, 20), 0.1); // a finger's tap is never still
    EXPECT_EQ(Calendar::yearValue, year - 5);

    QPointingDevice *screen = QTest::createTouchDevice();
    for (const int from : {year - 5, year - 7}) {
        ASSERT_EQ(Calendar::yearValue, from);
        QTest::touchEvent(&stage.window, screen).press(0, {100, 400});
        for (int y : {435, 446}) {
            QTest::touchEvent(&stage.window, screen).move(0, {100, y});
            stage.frame();
        }
        QTest::touchEvent(&stage.window, screen).release(0, {100, 446});
    }
    EXPECT_EQ(Calendar::yearValue, year - 9) << "a quick second swipe counts like the first";

    stage.eval("wheel.range = Calendar.FromToday");
    ASSERT_TRUE(stage.tap(QString::number(year + 1)));
    EXPECT_EQ(Calendar::yearValue, year + 1);
}

TEST(NumberWheel, SlowDragsAndTheDefaultGlideMoveIt)
{
    ScrollFlow wheel;
    wheel.Init();
    EXPECT_EQ(wheel.values(), (QList<qreal>{1, 21, 41, 61, 81}));
    for (int i = 0; i < 55; ++i)
        wheel.drag(1);
    EXPECT_NEAR(wheel.values()[wheel.CurrentIndex()], 52, 1e-6);
    wheel.release();
    wheel.drag(300);
    for (int i = 0; i < 30; ++i)
        wheel.Update(1.0 / 60);
    EXPECT_FALSE(wheel.isGliding());
    EXPECT_EQ(wheel.CurrentIndex(), 2);
    EXPECT_NEAR(wheel.values()[2], 45, 1e-6);

    wheel.drag(-75);
    EXPECT_NEAR(wheel.values()[0], 90, 1e-6);
    wheel.drag(50);
    EXPECT_NEAR(wheel.values()[0], 0, 1e-6);
}

TEST(NumberWheel, MinutesRunRoundFrom88)
{
    WidgetStage stage;
    stage.show(R"(UI_Control_ScrollFlow { id: wheel; objectName: "SelectMinute" })");
    const int start = int(stage.number("wheel.current"));
    auto *script = stage.window.stage()->childItems().last()->findChild<ScrollFlow *>();
    script->drag(100 * (88 - start)); // one item for every 100 pixels, all in one move
    EXPECT_EQ(stage.number("wheel.current"), 88);
    stage.drag({100, 400}, {100, 290});
    stage.run(1);
    EXPECT_EQ(stage.number("wheel.current"), 1);
    EXPECT_TRUE(stage.sees("88") && stage.sees("01") && stage.sees("02"));
}

TEST(WheelPicker, KeepsWhatItShowsUnderTheMouseWheel)
{
    WidgetStage stage;
    stage.show("WheelPicker { id: wheel; property int told; model: 9; currentIndex: 2; onPicked: index => told = index }");
    for (auto [angle, row] : {std::pair{-240, 4}, {60, 4}, {60, 3}, {-2400, 8}}) {
        QWheelEvent turn({100, 100}, {100, 100}, {}, {0, angle}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&stage.window, &turn);
        stage.run(1);
        EXPECT_EQ(stage.number("wheel.currentIndex"), row);
        EXPECT_EQ(stage.number("wheel.told"), row);
        ASSERT_TRUE(stage.sees(QString::number(row)));
        EXPECT_NEAR(Pupil::middleOf(stage.find(QString::number(row))).y(), stage.number("wheel.height / 2"), 2);
    }
}

TEST(WheelPicker, EachQuickTapTurnsIt)
{
    WidgetStage stage;
    stage.show("WheelPicker { id: wheel; model: 9 }");
    const QPointF next(stage.number("wheel.width / 2"), stage.number("wheel.height / 2 + wheel.rowHeight"));
    for (int taps = 1; taps <= 3; ++taps) {
        stage.tap(next);
        stage.run(0.2);
        EXPECT_EQ(stage.number("wheel.currentIndex"), taps);
    }
}

TEST(WheelPicker, TellsTheRowThatItShowsBeforeItRests)
{
    WidgetStage stage;
    stage.show("WheelPicker { id: wheel; property int told: 2; model: 9; currentIndex: 2; onPicked: index => told = index }");
    stage.drag({100, 400}, {100, 150});
    for (int frame = 0; frame < 30; ++frame) {
        QQuickItem *row = stage.find(stage.eval("wheel.told").toString());
        ASSERT_TRUE(row);
        EXPECT_NEAR(Pupil::middleOf(row).y(), stage.number("wheel.height / 2"), stage.number("wheel.rowHeight / 2"));
        stage.frame();
    }
    EXPECT_EQ(stage.number("wheel.told"), 4);
}

TEST(WheelPicker, StandsStillOnItsRowWhileItIsLocked)
{
    WidgetStage stage;
    stage.show("WheelPicker { id: wheel; property int told; model: 60; onPicked: index => told = index }");
    stage.drag({100, 500}, {100, 100}, 0.1, true);
    stage.run(0.1);
    const double row = stage.number("wheel.told");
    EXPECT_GT(row, 0);
    stage.eval("wheel.enabled = false");
    stage.run(2);
    EXPECT_EQ(stage.number("wheel.told"), row) << "it was gliding";
    stage.eval("wheel.enabled = true");
    EXPECT_NEAR(Pupil::middleOf(stage.find(QString::number(row))).y(), stage.number("wheel.height / 2"), 2);
}
