#include "older/gamekeys/GameHandlers.h"
#include "older/gamekeys/KeyFrames.h"
#include "older/gamekeys/Port4Manager.h"
#include "older/link/OlderPianoLink.h"
#include "practice/falling/tests/FallingGame.h"
#include "practice/mole/MoleGame.h"
#include "practice/mole/WAMStartUI.h"
#include "works/editor/tests/Studio.h"

#include <gtest/gtest.h>

#include <random>

namespace {

OlderPianoLink &link() { return OlderPianoLink::loaclGame(); }

std::string textOf(const QList<KeyFrames::Key> &keys)
{
    QStringList words;
    for (const auto &key : keys)
        words << QString("%1:%2@%3#%4").arg(key.KeyId()).arg(key.Dynamics).arg(key.Time).arg(key.Id);
    return words.join(' ').toStdString();
}

QByteArray frame(int key, int force, int timeMs)
{
    return QString::asprintf("FADF%02X%04X%06X00FCFD", unsigned(key), unsigned(force), unsigned(timeMs)).toLatin1();
}

}

TEST(KeyFrames, AreReadInBothForms)
{
    const std::pair<QByteArray, std::string> cases[] = {
        {"FADF0A01F400006403FCFD", "10:500@100#3"},
        {"FADF0a0000000064ffFCFD", "10:0@100#255"},
        {"FADF5900FA00000000FCFD", "89:250@0#0"},
        {"FAFB22AA0000640000FCFD", "34:250@100#0"},
        {"FAFB22BA000064xxxxFCFD", "34:0@100#0"},
        {"FAFB22AB0000000000FCFD", ""}, // other events of a key
        {"FAFB22BB0000000000FCFD", ""},
        {"FADF0001F400006400FCFD", ""}, // no such keys
        {"FADF5A01F400006400FCFD", ""},
        {"FADF0A01G400006400FCFD", ""},
        {"FADF0A01F400006400FCF", ""},
        {"xFAFADF0A01F400006403FCFDFA", "10:500@100#3"},
    };
    for (auto [text, keys] : cases)
        EXPECT_EQ(textOf(KeyFrames::take(text)), keys) << text.toStdString();

    QByteArray both = "FADF0A01F400006403FCFDFAFB22AA0000640000FCFD";
    EXPECT_EQ(textOf(KeyFrames::take(both, "FAFB")), "34:250@100#0");
}

TEST(KeyFrames, NoBytesInAnyCutsDoHarm)
{
    std::mt19937 random(7);
    const QByteArray letters = "FADBC0159Zlinkok\xff";
    QByteArray text;
    for (int i = 0; i < 20000; ++i) {
        for (unsigned length = random() % 30; length > 0; --length)
            text += letters[random() % letters.size()];
        if (i % 5 == 0)
            text += frame(40, 200, i);
        KeyFrames::take(text);
        ASSERT_LT(text.size(), KeyFrames::Length);
    }
}

TEST(Port4Manager, KeepsTheFirstTwentyRecords)
{
    Port4Manager port;
    port.dealData("xx00AA000064");
    port.dealData("xx0AAA00");
    for (int key = 1; key <= 25; ++key)
        port.dealData("xx" + QByteArray::number(key, 16).rightJustified(2, '0') + "AA000064");
    EXPECT_EQ(std::tuple(port.records[9].keyCode, port.records[9].type, port.records[9].time), std::tuple(10, "AA", 100));
    EXPECT_EQ(port.records.back().keyCode, 20);
}

TEST(OlderGameKeys, ReachTheFallingNotes)
{
    School school({.screen = {720, 1280}});
    auto *game = enterFallingGame(school, {}, SingDetails::Follow);
    ASSERT_TRUE(game);
    link().receive({}, frame(40, 200, 0).first(9));
    school.run(0.1);
    link().receive({}, frame(40, 200, 0).sliced(9) + "FAFB2AAA0000000000FCFD" + frame(89, 200, 0));
    EXPECT_TRUE(school.waitFor([&] { return game->lights()->isPressed(40) && game->lights()->isPressed(42); }));
    link().receive({}, "FAFB28BA0000000000FCFD");
    EXPECT_TRUE(school.waitFor([&] { return !game->lights()->isPressed(40); }));
    EXPECT_TRUE(game->lights()->isPressed(42));
}

TEST(OlderGameKeys, ReachTheMoles)
{
    School school({.screen = {720, 1280}});
    Scenes::get().loadOnTop(WAMStartUI::GameScene);
    ASSERT_TRUE(school.waitFor([] { return Scenes::get().isLoaded(WAMStartUI::GameScene); }));
    school.run(0.1);
    const auto isOut = [&](int hole) { return school.script<MoleGame>()->rules().hammers()[size_t(hole)].has_value(); };
    // C3 is the first hole. Neither the newer form, nor a black key, nor letting go strikes.
    link().receive(frame(30, 200, 5) + "FAFB1DAA0000050000FCFDFAFB20BA0000050000FCFDFAFB1CAA0000050000FCFD", {});
    ASSERT_TRUE(school.waitFor([&] { return isOut(0); }));
    for (int hole = 1; hole <= Mouse::NoHole; ++hole)
        EXPECT_FALSE(isOut(hole)) << hole;
}

TEST(OlderGameKeys, AreTakenDownByTheEditorWhichTellsThePianoWhenItIsLeft)
{
    Studio studio({.screen = {480, 854}});
    studio.connectPiano();
    ASSERT_TRUE(studio.enter() && studio.tap("无视频录制"));
    link().receive(frame(40, 200, 100), {});
    ASSERT_TRUE(studio.startTake());
    EXPECT_TRUE(studio.editor().roll().isEmpty()) << "no take ran";

    link().receive(frame(40, 200, 5000) + "FAFB22AA0000000000FCFD" + frame(89, 100, 5100) + frame(40, 0, 5400), {});
    ASSERT_TRUE(studio.waitFor([&] { return studio.editor().roll().blocks().size() == 2; }));
    link().receive({}, "ZR0001ZY" + frame(89, 0, 5600) + "linkokCJ");
    ASSERT_TRUE(studio.waitFor([&] { return !studio.editor().roll().isHeld(89); }));
    EXPECT_EQ(studio.rollText(), "40@0+400/200 89@100+500/100");
    EXPECT_EQ(link().pianostate, 1);
    EXPECT_FALSE(link().CjONOFFIsSameWithYJ);
    link().receive({}, "OK");
    ASSERT_TRUE(studio.waitFor([] { return link().CjONOFFIsSameWithYJ; }));

    ASSERT_TRUE(studio.save());
    ASSERT_EQ(link().soketeByteSList.size(), 1);
    EXPECT_EQ(link().soketeByteSList[0].data, "PTPORT\r\n");
    link().close();
}

TEST(OlderEditorLink, RepeatsACommandUntilThePianoIsReadyWhichEndsTheCountdown)
{
    Studio studio({.screen = {480, 854}});
    studio.connectPiano();
    ASSERT_TRUE(studio.enter() && studio.tap("无视频录制") && studio.tap("开始录制"));
    ASSERT_GT(studio.editor().countdown(), 0);
    link().receive({}, "XGTIMOKXY");
    EXPECT_TRUE(studio.waitFor([&] { return studio.editor().countdown() == 0; }, 0)) << "though the clock stands";

    link().linkAccepted();
    BLE_messge_Manger5 handler;
    handler.repeat("PTPORT");
    const auto sentAfter = [&](double seconds) { return handler.Update(seconds), link().soketeByteSList.size(); };
    EXPECT_EQ(sentAfter(2), 0) << "the piano has not confirmed the link";
    link().CjONOFFIsSameWithYJ = true;
    EXPECT_EQ(sentAfter(0.6), 0);
    EXPECT_EQ(sentAfter(0.6), 1);
    EXPECT_EQ(sentAfter(0.6), 1);
    EXPECT_EQ(sentAfter(0.6), 2);
    link().receive({}, "XGTIMOKXY");
    EXPECT_EQ(sentAfter(2), 2);
    link().close();
}
