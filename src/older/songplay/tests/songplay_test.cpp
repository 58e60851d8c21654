#include "engine/Texts.h"
#include "live/tab/LiveRank.h"
#include "older/link/OlderPianoLink.h"
#include "older/songplay/Ble_Play_manger.h"
#include "practice/settings/ForceSetting.h"
#include "works/player/tests/PlayerSchool.h"

#include <QScopeGuard>
#include <gtest/gtest.h>

#include <random>

namespace {

const QString Reset = "ZD" + QString(76, u'0') + "ZY";

/// A text of a line, with its number, time and notes.
QString lineText(const QString &head, const QString &notes) { return (head + notes).leftJustified(78, u'0') + "ZY"; }

/// A song of so many lines, half a second apart.
QString scale(int lines)
{
    QString text;
    for (int i = 1; i <= lines; ++i)
        text += lineText(QString::asprintf("ZD%04d%06d", i, (i - 1) * 500), "40003000250") + "\n";
    return text;
}

/// The player of a school whose piano listens on the older link.
struct Listening {
    PlayerSchool school{{.screen = {480, 854}}};
    OlderPianoLink &link = OlderPianoLink::loaclGame();
    Ble_Play_manger &player = *Ble_Play_manger::instance;

    Listening() { link.linkAccepted(); }
    ~Listening() { link.close(); }

    QStringList said()
    {
        QStringList texts;
        for (const auto &sent : std::exchange(link.soketeByteSList, {}))
            texts += sent.data.trimmed();
        return texts;
    }
    /// What it says within a second and a bit, with 20 frames a second.
    QStringList saidSoon()
    {
        for (int i = 0; i < 22; ++i)
            player.Update(0.05);
        return said();
    }
    void confirm(int number, const char *type = "ZD")
    {
        link.lineArrived.raise(type, QString::asprintf("%04d", number).toLatin1());
    }
    void sound(int number) { link.linePlayed.raise(QString::asprintf("%04d", number).toLatin1()); }
};

}

TEST(OlderSongPlayer, ReadsLinesOfUpToTwelveNotesAndDropsWhatHasNoPlace)
{
    Listening piano;
    const QString six = "400030002504100300025042003000250430030002504400300025045003000250";
    const QString song = lineText("ZD0001000000", "40003000250") + "\r\n" + lineText("ZD0003001000", six) + "\n"
                         + lineText("ZC0003001000", "46-03000250 91003000250 47003000250") + "\nZD00\n"
                         + lineText("ZD9000001000", "40003000250");
    piano.player.Txt_read(song, 1);
    ASSERT_EQ(piano.player.lines().size(), 5);
    EXPECT_EQ(piano.player.lines()[1].xuhao, 0);
    const auto chord = piano.player.lines()[2];
    EXPECT_EQ(std::tuple(chord.xuhao, chord.lineTime, chord.haveArrayNum), std::tuple(3, 1000, 2));
    EXPECT_EQ(std::tuple(chord.texts[0][5].keyNum, chord.texts[0][5].Power, chord.texts[0][5].Direction),
              std::tuple(45, 300, 250));
    EXPECT_EQ(std::tuple(chord.texts[1][0].keyNum, chord.texts[1][1].keyNum, chord.texts[1][2].keyNum), std::tuple(46, 47, 0));

    for (const char *trailer : {"0002\n1\n2\n70", "0002\n1\n0\n0", "0002\n1\n2\n3\n"}) {
        piano.player.Txt_read(scale(3) + trailer, 0);
        EXPECT_EQ(piano.player.lines().size(), 2) << trailer;
        EXPECT_EQ(piano.player.lines().value(1).xuhao, 2);
    }

    std::mt19937 random(3);
    for (int i = 0; i < 2000; ++i) {
        QString text;
        for (unsigned length = random() % 300; length > 0; --length)
            text += u"0123456789-ZDCY\n \r\u4e00"[random() % 19];
        piano.player.Txt_read(text, i % 2);
        EXPECT_LE(piano.player.lines().size(), 9999);
    }
}

TEST(OlderSongPlayer, SendsLinesAheadStartsThePianoAndRepeatsWhatIsNotConfirmed)
{
    Listening piano;
    piano.player.Txt_read(scale(30), 1);
    piano.player.playClick(true);
    EXPECT_EQ(piano.said(), (QStringList{"PTPORT", Reset}));
    piano.player.Update(0.9);
    EXPECT_TRUE(piano.said().isEmpty()) << "the piano empties its buffer";

    piano.player.Update(0.1);
    EXPECT_EQ(piano.said().value(1), lineText("ZD0002000500", "40003000250"));
    piano.player.Update(0.1);
    EXPECT_EQ(piano.said().size(), 5);
    EXPECT_EQ(piano.saidSoon().size(), 10) << "the same lines again";
    for (int number = 1; number <= 30; ++number) {
        if (number != 28)
            piano.confirm(number);
        piano.player.Update(0.01);
    }
    EXPECT_EQ(piano.said().filter("PRSTART").size(), 1);

    piano.sound(1);
    piano.sound(2);
    EXPECT_EQ(piano.player.musicalTime(), 0) << "not a second off";
    for (int number = 3; number <= 30; ++number)
        piano.sound(number);
    EXPECT_GT(piano.player.musicalTime(), 13);
    EXPECT_TRUE(piano.saidSoon().isEmpty()) << "what has sounded has arrived";

    piano.player.playClick(false);
    EXPECT_EQ(piano.said(), (QStringList{"PTPORT", Reset}));
    LiveRank().OnLiveClick();
    EXPECT_EQ(piano.said(), QStringList{Reset});
}

TEST(OlderSongPlayer, ScalesTimesAndForcesAndBeginsWhereItIsTold)
{
    Listening piano;
    const auto restore = qScopeGuard([force = ForceSetting::Forcevalue] { ForceSetting::Forcevalue = force; });
    ForceSetting::Forcevalue = 50;
    piano.player.Txt_read(lineText("ZD0001000000", "40003000250") + "\n" + lineText("ZD0002001000", "40003000250") + "\n"
                              + lineText("ZD0003002000", "4000300025089003000500") + "\n"
                              + lineText("ZC0003002000", "41003000250"),
                          1);
    piano.player.PlaySpeed = 2;
    piano.player.StatrPlayTime = 900;
    piano.player.playClick(true);
    piano.said();
    piano.player.Update(1);
    EXPECT_EQ(piano.said(),
              (QStringList{lineText("ZD0001000050", "40001500125"), lineText("ZD0002000550", "4000150012589003000250"),
                           lineText("ZC0002000550", "41001500125"), "PRSTART"}));
    piano.confirm(1);
    piano.confirm(2);
    EXPECT_EQ(piano.saidSoon().size(), 2) << "the second text of the chord is not confirmed";
    piano.confirm(2, "ZC");
    EXPECT_TRUE(piano.saidSoon().isEmpty());
    piano.sound(1);
    piano.sound(2);
    EXPECT_EQ(piano.player.musicalTime(), 2) << "counted from the start of the song";
}

TEST(OlderSongPlayer, FetchesASongOfTheLibrary)
{
    Listening piano;
    auto song = PlayerSchool::HttpApi::getSeverMusicalList(999, {1, 1, {}}).value().Data.value().at(0);
    piano.player.LoadingData(song);
    ASSERT_TRUE(piano.school.waitFor([&] { return piano.link.soketeByteSList.size() > 10; }));
    EXPECT_TRUE(piano.said().filter("ZD0001").size() >= 1);

    song.MusicText_CMP.clear();
    piano.player.LoadingData(song);
    EXPECT_TRUE(piano.school.waitFor(Texts::LoadFailedPrompt));
}

TEST(OlderSongPlayer, StartsWhenAVideoHasComeToTheMusic)
{
    Listening piano;
    const auto work = TestWork{.videoOffsetMs = 500}.publish(piano.school);
    piano.school.open(work);
    ASSERT_TRUE(piano.school.playsTo(0));
    piano.player.Txt_read(scale(25), 1);
    Ble_Play_manger::ISDifference = true;
    piano.player.playClick(true);
    ASSERT_TRUE(piano.school.waitInRealTime([] { return !Ble_Play_manger::ISDifference; }));
    EXPECT_GT(piano.school.video()->positionSeconds(), 0.7);
    EXPECT_EQ(piano.said().filter("PRSTART").size(), 1);
}
