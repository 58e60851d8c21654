#include "practice/mole/BuildBButton.h"
#include "practice/mole/Mouse.h"
#include "practice/score/ScoreReader.h"

#include <QFile>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

constexpr double Frame = 1 / 64.0;
constexpr int WhiteC3 = 16;

std::string xmlNote(const std::string &pitch, const std::string &attributes = {}, const std::string &more = "<staff>1</staff>")
{
    return "<note " + attributes + "><pitch><step>" + pitch[0] + "</step><alter>" + (pitch.size() > 2 ? "1" : "0")
           + "</alter><octave>" + pitch[1] + "</octave></pitch><duration>256</duration>" + more + "</note>";
}

/// `measures` goes on inside a first measure, 300 wide, of that number.
MousexmlRead1 molesOf(const std::string &measures, const std::string &firstNumber = "1")
{
    const auto result = score::readScore("<score-partwise><part id='P1'><measure number='" + firstNumber
                                         + "' width='300'><attributes><divisions>256</divisions><staves>2</staves></attributes>"
                                         + measures + "</measure></part></score-partwise>");
    EXPECT_EQ(result.error, "");
    return MousexmlRead1(result.score);
}

/// A game after its countdown. All notes are 3 s long and due at the same time.
Mouse running(const std::vector<int> &holes, double onset = 0)
{
    MousexmlRead1 song;
    song.Holenum = holes;
    song.time.assign(holes.size(), onset);
    song.survival.assign(holes.size(), 3);
    Mouse game(song);
    while (game.phase() == Mouse::CountingDown)
        game.advance(Frame);
    return game;
}

void pass(Mouse &game, double seconds)
{
    for (; seconds > 0; seconds -= Frame)
        game.advance(Frame);
}

}

TEST(MoleSong, FoldsTheUpperStaffIntoThreeOctavesOfHoles)
{
    std::string notes = "<note><rest/><duration>256</duration><staff>1</staff></note>" + xmlNote("G2", "", "<staff>2</staff>");
    for (const char *pitch : {"C1", "C2", "B3", "C4", "C4#", "A4", "C5", "B6", "C8", "A0"})
        notes += xmlNote(pitch);
    EXPECT_THAT(molesOf(notes).Holenum, ElementsAre(0, 0, 6, 7, 7, 12, 14, 20, 14, -1));
}

TEST(MoleSong, TakesOnsetsFromWhereNotesArePrinted)
{
    const auto song = molesOf(xmlNote("C4", "default-x='0'") + "</measure><measure number='1'>" + xmlNote("C4") + xmlNote("D4")
                                  + "</measure><measure number='2' width='300'>" + xmlNote("C4", "default-x='150'")
                                  + xmlNote("E4", "default-x='150'", "<chord/><staff>1</staff>"),
                              "0");
    EXPECT_THAT(song.time, ElementsAre(0, 12, 15, 30, 30));
    EXPECT_THAT(song.survival, testing::Each(3));
}

TEST(MoleSong, AllBuiltInOnesFitTheGame)
{
    BuildBButton choice;
    EXPECT_EQ(choice.chosen(), "上学歌");
    EXPECT_GE(choice.songs().size(), 5);
    for (const QVariant &song : choice.songs()) {
        const QString name = song.toMap()["name"].toString();
        SCOPED_TRACE(name.toStdString());
        QFile file(":/Game/" + name + "/easy.xml");
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        const auto result = score::readScore(file.readAll().toStdString());
        ASSERT_TRUE(result);
        for (const auto &note : result.score.notes)
            EXPECT_TRUE(note.noteX && result.score.measures[note.measure].width && note.alter == 0 && note.octave >= 3
                        && note.octave <= 5);
        EXPECT_EQ(Mouse(MousexmlRead1(result.score)).moleCount(), int(result.score.notes.size()));
    }
}

TEST(MoleRules, CountsDownForSevenSeconds)
{
    Mouse game;
    std::vector<int> shown;
    pass(game, 0.5);
    for (int second = 0; second < 7; ++second) {
        EXPECT_EQ(game.phase(), Mouse::CountingDown);
        shown.push_back(game.countdown().value_or(-1));
        pass(game, 1);
    }
    EXPECT_THAT(shown, ElementsAre(-1, 5, 4, 3, 2, 1, 0));
    EXPECT_EQ(game.phase(), Mouse::Ended); // there is no song
}

TEST(MoleRules, OnlyTheKeyOfTheMoleScoresAndOnlyInItsTurn)
{
    Mouse game = running({0, 20}, 2);
    const auto scoreAfter = [&](int key) { return game.UseerInput(key), game.scoring(); };
    EXPECT_EQ(scoreAfter(WhiteC3), 0);
    pass(game, 2.5);
    for (const int wrong : {WhiteC3 - 1, WhiteC3 + 1, WhiteC3 + 7, WhiteC3 + 21})
        EXPECT_EQ(scoreAfter(wrong), 0);
    EXPECT_TRUE(game.hammers()[Mouse::NoHole] && game.hammers()[1] && !game.hammers()[0]);
    EXPECT_EQ(scoreAfter(WhiteC3), 100);

    pass(game, 4.25); // a hit doesn't bring the next mole sooner
    EXPECT_FALSE(game.hit() || game.hammers()[0]);
    EXPECT_EQ(scoreAfter(WhiteC3 + 20), 100);
    EXPECT_EQ(scoreAfter(WhiteC3), 200);
    pass(game, 0.5);
    EXPECT_EQ(scoreAfter(WhiteC3), 200);
    EXPECT_EQ(scoreAfter(WhiteC3 + 20), 300);

    pass(game, 5);
    EXPECT_EQ(game.phase(), Mouse::Ended);
    EXPECT_EQ(scoreAfter(WhiteC3 + 20), 300);
    EXPECT_EQ(game.molesHit(), 2);
}

TEST(MoleRules, MolesComeOneAtATimeWithTheBadgesOfTheirRun)
{
    const auto badgesOf = [](const std::vector<int> &holes) {
        Mouse game = running(holes);
        std::vector<int> badges;
        for (pass(game, 1); game.mole(); pass(game, 5))
            badges.push_back(game.mole()->badge);
        EXPECT_EQ(game.phase(), Mouse::Ended);
        return badges;
    };
    EXPECT_THAT(badgesOf({7, 7, 7, 7, 8, 7}), ElementsAre(0, 3, 2, 1, 1, 1));
    EXPECT_EQ(badgesOf({7, -1, 8}).size(), 1u);
    EXPECT_EQ(badgesOf(std::vector(45, 7)).size(), 41u);
}
