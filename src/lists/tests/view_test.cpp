// The views, on the page of samples.
#include "engine/Pages.h"
#include "engine/Scenes.h"
#include "lists/SampleLists.h"
#include "testing/School.h"

#include <QQmlComponent>
#include <QRegularExpression>
#include <gtest/gtest.h>

struct ViewTest : testing::Test {
    School school;

    void SetUp() override
    {
        ASSERT_TRUE(Pages::get().open("SampleLists"));
        ASSERT_TRUE(school.waitFor("第 1 首练习曲"));
        school.settle();
    }
    void pullDown() { school.drag({600, 900}, {600, 1600}); }
    /// Scrolls to the end and pulls there.
    void pullUp(const QString &lastRow)
    {
        for (int drags = 0; drags < 10 && !school.sees(lastRow); ++drags)
            school.drag({600, 2400}, {600, 2250 - 50.0 * drags});
        school.run(1);
        school.drag({600, 2400}, {600, 900});
    }
};

TEST_F(ViewTest, ThePullDownTipTellsWhatHappened)
{
    school.drag({600, 900}, {600, 1000});
    EXPECT_FALSE(school.sees("加载中 ..."));
    school.run(1);
    for (const char *outcome : {"更新成功", "加载失败,请重试"}) {
        pullDown();
        school.run(0.6);
        EXPECT_TRUE(school.sees("加载中 ..."));
        ASSERT_TRUE(school.waitFor([&] { return school.sees(outcome); }, 0.016));
        school.run(0.3);
        school.shot("lists-refreshed");
        EXPECT_TRUE(school.sees(outcome));
        school.run(1.5);
        EXPECT_FALSE(school.sees(outcome));
        EXPECT_TRUE(school.sees("第 1 首练习曲"));
        school.tap("服务器出错");
    }
}

TEST_F(ViewTest, ThePullUpTipSaysNoMoreOnlyWhenNothingCame)
{
    auto *list = school.script<SampleLists>()->paged();
    auto outcome = [&] {
        EXPECT_TRUE(list->isLoadingMore());
        school.waitFor([&] { return !list->isLoadingMore(); }, 0.016);
        school.run(0.2);
        const QString tip = school.sees(Texts::NoMoreData) ? "no more" : school.sees(Texts::LoadFailed) ? "failed" : "";
        school.run(1.5);
        return tip;
    };
    school.tap("服务器出错");
    pullUp("第 20 首练习曲");
    EXPECT_EQ(outcome(), "failed");
    school.tap("服务器出错");
    pullUp("第 20 首练习曲");
    EXPECT_EQ(outcome(), "");
    EXPECT_TRUE(school.sees("第 20 首练习曲")); // the place is kept
    pullUp("第 40 首练习曲");
    EXPECT_EQ(outcome(), "");
    pullUp("第 45 首练习曲");
    EXPECT_EQ(outcome(), "no more");
}

TEST_F(ViewTest, AWheelThatTurnsOnAtTheEndLoadsMore)
{
    auto *list = school.script<SampleLists>()->paged();
    const QPointF place(600, 1500);
    auto turn = [&, ms = 1](int angle) mutable {
        QWheelEvent step(place, place, {}, {0, angle}, {}, {}, Qt::NoScrollPhase, false);
        step.setTimestamp(ms += 100); // without a time a view doesn't move
        QCoreApplication::sendEvent(&school.window(), &step);
        school.run(0.1);
    };
    turn(120);
    turn(-120);
    EXPECT_FALSE(list->isBusy());
    for (int steps = 0; steps < 50 && !list->isLoadingMore(); ++steps)
        turn(-120);
    EXPECT_TRUE(school.sees("第 20 首练习曲"));
    EXPECT_TRUE(school.waitFor([&] { return list->TotalItemCount() == 40; }));
}

TEST_F(ViewTest, TheLoadMoreViewIsPulledOnlyUpAndOnlyWhileThereIsMore)
{
    auto *list = school.script<SampleLists>()->held();
    school.tap("上拉");
    pullDown();
    EXPECT_FALSE(list->isBusy());
    for (const char *last : {"第 20 首练习曲", "第 40 首练习曲"}) {
        pullUp(last);
        school.run(0.6);
        EXPECT_TRUE(school.sees("Loading ..."));
        school.run(1.5);
    }
    pullUp("第 45 首练习曲");
    EXPECT_FALSE(list->isBusy());
    EXPECT_EQ(list->TotalItemCount(), 45);
}

TEST(TilesTest, AsManyColumnsAsFitAndTheyRefreshToo)
{
    School school({.screen = {1080, 2340}});
    Pages::get().open("SampleLists");
    ASSERT_TRUE(school.tap("方格") && school.waitFor("5"));
    EXPECT_EQ(Pupil::middleOf(school.find("4")).y(), Pupil::middleOf(school.find("1")).y());
    EXPECT_EQ(Pupil::middleOf(school.find("5")).x(), Pupil::middleOf(school.find("1")).x());
    school.drag({500, 800}, {500, 1500});
    EXPECT_TRUE(school.waitFor([&] { return school.sees("加载成功"); }, 0.016));
    school.shot("lists-tiles");

    school.tap("拖动");
    const QPointF before = Pupil::middleOf(school.find("拖动我"));
    school.drag(before, before + QPointF(0, 200));
    EXPECT_GE(Pupil::middleOf(school.find("拖动我")).y(), before.y() + 199);
}

TEST(SampleListsTest, TheGalleryLeadsThere)
{
    School school;
    Scenes::get().loadOnTop("Gallery");
    EXPECT_TRUE(school.tap("列表样例") && school.waitFor("服务器出错"));
}

TEST_F(ViewTest, AnotherSourceShowsNoRowOfTheLast)
{
    auto *samples = school.script<SampleLists>();
    PagedList<SampleLists::Sample> first{samples}, second{samples};
    first.Init(SampleLists::samples(0, 90));
    second.Init(SampleLists::samples(1000, 90));
    for (const char *view : {"PagedRows", "PagedTiles"}) {
        QQmlComponent file(&school.window().engine());
        file.setData(QByteArray("import QtQuick\nimport Lists\n") + view + R"( { width: 1242; height: 2000; z: 1000
            delegate: Text { required property var model; width: 300; height: 300; text: "row " + model.Id } })",
                     {});
        std::unique_ptr<QObject> list(file.createWithInitialProperties(
            {{"parent", QVariant::fromValue(school.window().stage())}, {"source", QVariant::fromValue<ListSource *>(&first)}}));
        ASSERT_TRUE(list) << file.errorString().toStdString();
        for (int top = 0; top < 3000; top += 150) {
            school.run(0.05);
            list->setProperty("contentY", top);
        }
        list->setProperty("source", QVariant::fromValue<ListSource *>(&second));
        school.run(0.2);
        const auto rows = school.texts().filter("row ");
        EXPECT_EQ(rows.value(0), "row 1001") << view;
        EXPECT_EQ(rows.filter(QRegularExpression("^row \\d\\d?$")), QStringList()) << view;
    }
}
