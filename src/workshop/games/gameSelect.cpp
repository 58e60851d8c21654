#include "workshop/games/gameSelect.h"

#include "engine/Pages.h"
#include "engine/Scenes.h"
#include "library/song/SingDetails.h"

static const PageEntry gameSelectPage{"gameSelect", "Workshop/GameSelectPage"};
static const PageEntry selectScenePage{"SelectScene", "Workshop/GameSelectPage"};

static QString scaleScore(const QString &title)
{
    const QString note = "<note><pitch><step>%1</step><octave>%2</octave></pitch><duration>1</duration></note>";
    QString measures[2];
    for (int step = 0; step < 8; ++step)
        measures[step / 4] += note.arg("CDEFGABC"[step]).arg(4 + step / 7);
    return QStringLiteral("<score-partwise><work><work-title>%3</work-title></work>"
                          "<part id='P1'><measure number='1'><attributes><divisions>1</divisions></attributes>"
                          "%1</measure><measure number='2'>%2</measure></part></score-partwise>")
        .arg(measures[0], measures[1], title);
}

void gameSelect::load(const QString &scene)
{
    QString score = SingDetails::Opath;
    SingDetails::Music song = SingDetails::Musics;
    if (score.isEmpty()) {
        song = {};
        song.Title = "C 大调音阶";
        score = scaleScore(song.Title);
    }
    auto *load = Scenes::get().load(scene);
    // The song's fields end with the main scene.
    connect(&Scenes::get(), &Scenes::emptied, load, [score, song] {
        SingDetails::Opath = score;
        SingDetails::Musics = song;
        SingDetails::SingID = song.Id;
    });
}
