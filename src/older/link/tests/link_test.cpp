#include "engine/Scenes.h"
#include "older/link/OlderHandler.h"
#include "older/link/OlderPianoLink.h"
#include "testing/School.h"
#include "webapi/ToolWrite.h"

#include <gtest/gtest.h>

namespace {

struct Counter : OlderHandler {
    static inline int alive = 0, steps = 0;
    static inline QByteArray heard;
    void Awake() override
    {
        OlderHandler::Awake();
        ++alive;
    }
    void onDestroy() override { --alive; }
    bool step(double) override
    {
        auto &link = OlderPianoLink::loaclGame();
        ++steps;
        heard += link.GetDateString() + "/" + link.GetDateString1();
        return false;
    }
};
const SceneHandler<Counter> counter{"LED"};

}

TEST(OlderPianoLink, AHandlerLivesWithItsSceneAndWorksOnlyWhenTextComes)
{
    School school;
    EXPECT_EQ(Counter::alive, 0);
    Scenes::get().loadOnTop("LED");
    ASSERT_TRUE(school.waitFor([] { return Counter::alive == 1; }));
    school.run(0.1);
    EXPECT_EQ(Counter::steps, 0);

    OlderPianoLink::loaclGame().receive("FADF", "CJOK");
    ASSERT_TRUE(school.waitFor([] { return Counter::steps == 1; }));
    school.run(0.1);
    EXPECT_EQ(Counter::steps, 1);
    EXPECT_EQ(Counter::heard, "FADF/CJOK");

    Scenes::get().unload("LED");
    EXPECT_EQ(Counter::alive, 0);
}

TEST(OlderPianoLink, QueuesOnlyWhileItIsUpAndKeepsNoMoreThanItsLimit)
{
    auto &link = OlderPianoLink::loaclGame();
    link.sendString("PTPORT");
    EXPECT_TRUE(link.soketeByteSList.isEmpty());
    link.linkAccepted();
    for (int i = 0; i < OlderPianoLink::MaxSent + 5; ++i)
        link.sendString(QString::number(i));
    link.sendStringFiast("full");
    ToolWrite::SendBytes("CJON");
    EXPECT_EQ(link.soketeByteSList.last().data, "CJON\r\n");
    ASSERT_EQ(link.soketeByteSList.size(), OlderPianoLink::MaxSent);
    EXPECT_EQ(link.soketeByteSList.first().data, "6\r\n");

    link.receive(QByteArray(OlderPianoLink::MaxText, 'x') + "new", {});
    const QByteArray kept = link.GetDateString();
    EXPECT_EQ(kept.size(), OlderPianoLink::MaxText);
    EXPECT_TRUE(kept.endsWith("new"));
    link.close();
    EXPECT_TRUE(link.GetDateString().isEmpty());
}
