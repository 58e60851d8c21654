/*
 * Checks the lights, the song and the handler by the exact texts that they produce. HintLights and
 * OlderSong are called directly; most OlderStaff tests open the whole staff screen on a
 * MusicStand, speak to it through the link and read what `sent` brought to an OlderPiano. The
 * settings in Game4Configure::oldSetProperty are shared by the tests, so those whose numbers
 * depend on tempo or staff set them first.
 */
#include "base/Files.h"
#include "device/lights/LightColors.h"
#include "older/link/OlderPianoLink.h"
#include "older/staffplay/BLE_messge_Manger.h"
#include "practice/score/ScoreReader.h"
#include "practice/score/tests/Writing.h"
#include "practice/staff/tests/MusicStand.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// Number 0000 belongs to no chord, as the piano counts from 1.
const QByteArray ResetText = "ZD" + QByteArray(76, '0') + "ZY";

/// An end for what the staff screen says, as a revived link would be.
struct OlderPiano {
    OlderPiano() { Debugger::clear(); }
    // The link is shared by the tests, so it is closed for the next one.
    ~OlderPiano() { OlderPianoLink::loaclGame().close(); }

    // Empties the list, so each comparison sees only what came since the last.
    QByteArrayList take() { return std::exchange(heard, {}); }
    // The order is turned round: receive() takes the keys first, but most tests have only commands
    // to say.
    void say(const QByteArray &commands, const QByteArray &keys = {}) { OlderPianoLink::loaclGame().receive(keys, commands); }

    QByteArrayList heard;
    base::Subscription subscription = BLE_messge_Manger::sent.subscribe([this](const QByteArray &text) { heard += text; });
};

TEST(HintLights, KeysOfOneMomentShareATextAndTheThirteenthGoesIntoTheNext)
{
    HintLights lights;
    const auto steps = [&](int count) {
        QByteArrayList texts;
        while (count-- > 0)
            texts += lights.sendLightToBle();
        return texts;
    };
    lights.sendLight(5, lights.whiteLight);
    lights.sendLight(88, lights.blackLight);
    lights.sendLight(10, {7, 42, 0});
    // Four calls wait and the fifth sends. Three groups of eleven leave 99 of the 132 places to
    // fill with zeros.
    EXPECT_EQ(steps(5), (QByteArrayList{"", "", "", "", "SD052550000008800000025510007042000" + QByteArray(99, '0') + "LY"}));

    for (int key = 1; key <= 13; ++key)
        lights.sendLight(key, lights.BGLight);
    // Four waits, a full text, the thirteenth key at once in the next step, then nothing.
    const QByteArrayList texts = steps(7);
    EXPECT_EQ(texts[4].size(), 136);
    EXPECT_TRUE(texts[4].endsWith("12000255000LY"));
    EXPECT_EQ(texts[5], "SD13000255000" + QByteArray(121, '0') + "LY");
    EXPECT_EQ(texts[6], "");
}

TEST(HintLights, ADamagedColourFileCountsAsFarAsItIsSound)
{
    School school;
    const auto write = [](LightColors::Target target, const char *text) {
        base::writeFile(LightColors::fileOf(target).toStdString(), text);
    };
    LightColors::write(LightColors::fileOf(LightColors::White), {1, 2, 3});
    // Blanks and carriage returns are ignored, but 256 is out of range, so blue keeps its default
    // 255.
    write(LightColors::Black, "7\r\n 8\r\n256\r\n");
    // On a single line the numbers run together to 91011, which is out of range at once, so the
    // whole default colour stays.
    write(LightColors::Background, "9 10 11");
    HintLights lights;
    lights.GetLight();
    EXPECT_EQ(lights.whiteLight, QColor(1, 2, 3));
    EXPECT_EQ(lights.blackLight, QColor(7, 8, 255));
    EXPECT_EQ(lights.BGLight, QColor(0, 255, 0));
}

/// A chord of so many quarter notes from C4 up, the notes from `lower` on in the lower staff, and then one more note.
StaffRun &chordOf(StaffRun &run, int notes, int lower = 99)
{
    using namespace writing;
    static const string pitches[] = {"C4", "D4", "E4", "F4", "G4", "A4", "B4", "C5", "D5", "E5", "F5", "G5"};
    string music = attributes(1) + tag("staves", 2);
    for (int i = 0; i < notes; ++i)
        music += note(pitches[i], 1, (i ? Chord : "") + (i >= lower ? Lower : ""));
    const auto read = score::readScore(scoreOf(music + note("C4", 1)));
    run.load(std::make_shared<score::Score>(read.score), Chart(read.score));
    return run;
}

TEST(OlderSong, AChordOfTheScoreFillsOneTextOrTwo)
{
    Game4Configure::oldSetProperty = {.bpm = 60};
    const auto sizes = [](int notes, int lower = 99) {
        StaffRun run;
        QList<int> keys;
        for (const QByteArray &text : OlderSong(chordOf(run, notes, lower), {}).textsOf(0)) {
            EXPECT_TRUE(text.startsWith(keys.isEmpty() ? "ZD0001000001" : "ZC0001000001")) << text.toStdString();
            EXPECT_TRUE(text.endsWith("ZY"));
            // A quarter lasts 1000 ms at 60 bpm, so counting "1000" behind the twelve characters
            // of the head counts the keys.
            keys += int(text.mid(12).count("1000"));
        }
        return keys;
    };
    EXPECT_EQ(sizes(6), (QList{6}));
    EXPECT_EQ(sizes(7), (QList{6, 1}));
    EXPECT_EQ(sizes(12), (QList{6, 6}));
    Game4Configure::oldSetProperty.zdPlayType = 1;
    // Keys 1 and 2 are skipped but keep their places: 3 to 6 fill the first text, 7 and 8 the
    // second.
    EXPECT_EQ(sizes(8, 2), (QList{4, 2})) << "the upper staff's two are left out";
    Game4Configure::oldSetProperty.zdPlayType = 2;
    EXPECT_EQ(sizes(8, 5), (QList{5})) << "without the sixth the first text stays open";

    StaffRun run;
    Game4Configure::oldSetProperty = {.bpm = 60};
    const OlderSong song(chordOf(run, 1), {});
    // Chord 0001 at time 000001, then key 40, force 00279 and length 1000.
    EXPECT_EQ(song.textsOf(0), QByteArrayList{"ZD000100000140002791000" + QByteArray(55, '0') + "ZY"});
    // One quarter later is 1000 ms, written as 1001.
    EXPECT_TRUE(song.textsOf(1).value(0).startsWith("ZD000200100140"));
    EXPECT_TRUE(song.textsOf(2).isEmpty());
}

TEST(OlderSong, PlayedNotesBeginAtThePlayheadAndSixAreFollowedByAnEmptyText)
{
    Game4Configure::oldSetProperty = {.bpm = 60, .zdPlayType = 1, .zdPlayPath = 1};
    StaffRun run;
    chordOf(run, 1);
    const auto played = [](int key, float place) {
        return PlayedNote{
            .keyCode = key, .power = 200, .sumDuration = place, .actualDuration = 128, .staveNum = 1, .beats = 4, .beat_type = 4};
    };
    std::vector<PlayedNote> notes{played(40, 0)};
    for (int key = 50; key < 56; ++key)
        notes.push_back(played(key, 256));
    run.performance.show(notes);
    // Half a quarter in, the note at 0 is past, so the chord at 256 becomes number 1 for the
    // piano, 500 ms away. Its notes go out although zdPlayType leaves their staff to the pupil,
    // since played notes are not sorted by staff.
    run.playhead.moveTo(0.5);

    const OlderSong song(run, {});
    const QByteArrayList texts = song.textsOf(song.zdPlayFirstNum);
    ASSERT_EQ(texts.size(), 2);
    EXPECT_TRUE(texts[0].startsWith("ZD00010005015000300050051003000500")) << texts[0].toStdString();
    EXPECT_EQ(texts[1], "ZD0001000501" + QByteArray(66, '0') + "ZY");
    EXPECT_TRUE(song.textsOf(song.zdPlayFirstNum + 1).isEmpty());
    Game4Configure::oldSetProperty = {};
}

TEST(OlderStaff, WithNobodyToHearItItListensToNothingOfTheScreen)
{
    MusicStand stand;
    ASSERT_TRUE(stand.open(SingDetails::Automatic));
    stand.run(0.2);
    EXPECT_FALSE(UIManger::olderCommand.hasSubscribers());
    EXPECT_FALSE(KeyInput::sendLight.hasSubscribers());
    EXPECT_FALSE(PlaySettings::lightCommand.hasSubscribers());
}

TEST(OlderStaff, ThePianoIsToldWhatThePupilDoesAndItsKeysAreJudged)
{
    // Made before the stand, because the handler listens to the screen only if `sent` has a
    // subscriber when the screen opens.
    OlderPiano piano;
    MusicStand stand;
    stand.connectPiano();
    Game4Configure::oldSetProperty.lightType = 1;
    Game4Configure::localSetGetOrSave(false);
    ASSERT_TRUE(stand.open(SingDetails::Follow));
    ASSERT_TRUE(stand.waitFor([&] { return piano.heard.contains("PTPORT"); }));
    EXPECT_EQ(piano.take(), (QByteArrayList{"LD+B+RX", "LD+B+OF", "PTPORT", ResetText}));

    // The first key starts the run and is judged: C5, force 500, at 100 ms; in two cuts, and after noise.
    piano.say({}, "xFADFFADF3401F4000064");
    // The frame lacks its end, so the run must not start yet.
    stand.run(0.1);
    EXPECT_EQ(stand.ui().phase(), UIManger::Paused);
    piano.say({}, "00FCFD");
    ASSERT_TRUE(stand.waitFor([&] { return stand.performance().notes().size() == 1; }));
    EXPECT_EQ(stand.ui().phase(), UIManger::Running);
    EXPECT_EQ(stand.performance().notes()[0].power, 500);
    EXPECT_TRUE(stand.performance().notes()[0].isSure);
    // Hexadecimal 1C and 23 are keys 28 and 35. These frames arrive in the command text, the
    // earlier one in the key text.
    piano.say("FADF1C01F400006400FCFD"
              "FADF2301F400006400FCFD");
    ASSERT_TRUE(stand.waitFor([&] { return piano.heard.size() >= 2; }));
    const QByteArray lights = piano.take().join();
    // Each group is a key and its colour: 255000000 for a key to strike, 000255000 for one whose
    // time is over.
    for (const char *group : {"52255000000", "28255000000", "35255000000", "52000255000"})
        EXPECT_TRUE(lights.contains(group)) << group << " in " << lights.toStdString();

    stand.ui().retrunClick();
    EXPECT_EQ(piano.take(), (QByteArrayList{"PTPORT", ResetText, "LD+TC"}));
    Scenes::get().unload("game4");
    EXPECT_TRUE(piano.take().isEmpty());
}

TEST(OlderStaff, TheSongGoesOutChordByChordAndAgainUntilThePianoHasIt)
{
    OlderPiano piano;
    MusicStand stand;
    stand.connectPiano();
    ASSERT_TRUE(stand.open(SingDetails::Automatic));
    stand.ui().ZDbuttomClick(true);
    piano.say("linkokCJOK");
    stand.run(0.1);
    piano.take();
    const auto chords = [&] {
        QByteArrayList numbers;
        // The first six characters are the head and the chord's number, so a second text beginning
        // with ZC would show up as well.
        for (const QByteArray &text : piano.take())
            if (text != ResetText)
                numbers += text.left(6);
        return numbers;
    };
    ASSERT_TRUE(stand.tap("播放"));
    stand.run(0.3);
    EXPECT_EQ(piano.heard.value(0), ResetText);
    // Ten chords may be unconfirmed at a time, one for each place in YJneedGetXuhao.
    EXPECT_EQ(chords(), (QByteArrayList{"ZD0001", "ZD0002", "ZD0003", "ZD0004", "ZD0005", "ZD0006", "ZD0007", "ZD0008", "ZD0009",
                                        "ZD0010"}));
    piano.say("ZD0001ZYZD0002ZYZD0003ZYZR0001ZY");
    stand.run(1.1);
    // The three confirmed chords are not repeated, but no new one follows: chord 11 goes out only
    // after the ZR reports below.
    EXPECT_EQ(chords(), (QByteArrayList{"ZD0004", "ZD0005", "ZD0006", "ZD0007", "ZD0008", "ZD0009", "ZD0010"}));
    piano.say("ZR0002ZYZR0003ZYZR0004ZYZR0005ZYZR0006ZY");
    stand.run(0.1);
    EXPECT_EQ(chords().value(0), "ZD0011");
    stand.ui().stopClick();
    piano.take();
    // Longer than the time after which unconfirmed chords were repeated above, so silence shows
    // that stopping ended the repeats.
    stand.run(1.1);
    EXPECT_TRUE(piano.take().isEmpty());

    stand.ui().ZDbuttomClick(false);
    stand.ui().restart();
    ASSERT_TRUE(stand.tap("播放"));
    ASSERT_TRUE(stand.waitFor([&] { return stand.ui().phase() == UIManger::Running; }));
    piano.say("ZR0007ZY");
    stand.run(0.2);
    // ZR0007 names the seventh chord, which is entry 6 counted from 0. The run goes on meanwhile,
    // so the time may be later.
    EXPECT_GE(stand.time(), stand.chart().timeOf(6)) << "the playhead follows what the piano reports";
}

TEST(OlderStaff, AnyTextInAnyCutsDoesNoHarm)
{
    MusicStand stand;
    ASSERT_TRUE(stand.open(SingDetails::Automatic));
    // Subscribed only after the screen has opened, so the handler does not listen to the screen
    // and the test rests on incoming text.
    OlderPiano piano;
    const QByteArrayList parts{"FADF",    "FAFB", "FCFD",      "ZR",     "ZD",   "ZC", "ZY",   "0001", "-999", "LJ",
                               "LJTIME=", "JZ",   "XGTIMOKXY", "linkok", "CJOK", "PT", "PROK", "FFFF", "\xff", "  "};
    // The fixed seed gives the same series of numbers in each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        QByteArray text;
        for (int i = 0; i < 40; ++i)
            text += parts[random() % parts.size()];
        // Up to seven characters are cut from the front, so a text may begin inside a part. Forty
        // parts of at least one character keep the divisor above zero.
        piano.say(text.mid(random() % 8), text.left(random() % text.size()));
        stand.frame();
    }
    OlderPianoLink::loaclGame().close();
    // After all the noise the handler must still find a CJOK, here behind blanks.
    piano.say("                      CJOK");
    EXPECT_TRUE(stand.waitFor([] { return OlderPianoLink::loaclGame().CjONOFFIsSameWithYJ; }));
}

TEST(OlderStaff, KeysFromAfarGoOutAsTextAndAsRecords)
{
    School school({.telephone = ""}); // no other handler takes the text
    OlderPiano piano;
    BLE_messge_Manger handler;
    // Twelve keys of seven characters fill the 84 places of a text; the other 16 characters go
    // into a second one, filled up with zeros.
    handler.LJSend(QByteArray(100, '7'));
    EXPECT_EQ(piano.take(),
              (QByteArrayList{"LJ" + QByteArray(84, '7') + "ZY", "LJ" + QByteArray(16, '7') + QByteArray(68, '0') + "ZY"}));
    EXPECT_EQ(BLE_messge_Manger::LjKeyToString(7, 499), "0700499");
    handler.YCKeyDown(40, 998);
    handler.YCKeyPower(40, 100);
    handler.YCKeyUp(40, 1998, true);
    ASSERT_TRUE(school.waitFor([&] { return piano.heard.size() == 3; }));
    // Both records share the last text. In each, after 4c4a, come the index, the time, the key and
    // the force: 998 goes out as 1000 (3e8), 1998 as 2000 (7d0), key 40 as 28, and force 100 as
    // 400 (190). The release has force 0.
    EXPECT_EQ(piano.take().last().toHex(), "4c4a00010003e8280001905a590d0a"
                                           "4c4a00020007d0280000005a590d0a");

    handler.oldData = "PTPORT";
    handler.yCOldDataPackgeList = {{"late", 1}, {"known", 2}};
    handler.wake();
    // CJOK lets the waiting texts go; LJ0002ZY names the record with index 2, and the test waits
    // for the other one.
    piano.say("CJOKLJ0002ZY");
    ASSERT_TRUE(school.waitFor([&] { return piano.heard.contains("late"); }));
    EXPECT_TRUE(piano.heard.contains("PTPORT"));
    // PT alone is no acknowledgement, so the command must still be kept; PTOK clears it.
    piano.say("PT");
    school.run(0.2);
    EXPECT_FALSE(handler.oldData.isEmpty());
    piano.say("PTOK");
    EXPECT_TRUE(school.waitFor([&] { return handler.oldData.isEmpty(); }));
}

}
