// The drawings of the lesson's pages that have no clip.
#include "Artwork.h"
#include "Sketch.h"
#include "peers/demovideo/Film.h"

namespace artwork {
namespace {

// SMuFL codes
constexpr char16_t Brace = 0xE000, GClef = 0xE050, FClef = 0xE062, Four = 0xE084;
constexpr char16_t Whole = 0xE1D2, Half = 0xE1D3, Quarter = 0xE1D5, Eighth = 0xE1D7;

/// A staff on a sketch. Steps count lines and spaces upwards from the lowest line, which is 0.
struct Staff {
    // Borrowed, so a staff must not outlive its sketch.
    Sketch &sketch;
    double bottom, space;

    // y grows downwards, so higher steps give smaller values. With bottom 370 and space 62, the
    // top line, step 8, is at 370 - 248 = 122.
    double y(int step) const { return bottom - step * space / 2; }
    void lines(double left, double right) const
    {
        for (int step = 0; step <= 8; step += 2)
            sketch.line(Path{{left, y(step)}, {right, y(step)}}, 2, SoftInk);
    }
    // Reaches from the top line down four spaces to the lowest one, with x as the middle of its
    // width.
    void barLine(double x, double width = 2) const { sketch.box({x - width / 2, y(8), width, 4 * space}, Ink); }
    // The step is the line the sign belongs to: 2 for the G clef and 6 for the F clef.
    void sign(double x, int step, char16_t code) const { sketch.symbol({x, y(step)}, space, code); }
    // Symbols are drawn from their left edge, so the note is moved left by half the width of its
    // head, which is wider for a whole note.
    void note(double middle, int step, char16_t code, const QColor &color = Ink) const
    {
        const double half = (code == Whole ? 0.84 : 0.6) * space;
        // A ledger line for the first place below or above the staff, where middle C falls in the
        // two clefs. Notes further out would get none.
        if (step == -2 || step == 10)
            sketch.line(Path{{middle - half - 0.4 * space, y(step)}, {middle + half + 0.4 * space, y(step)}}, 2, SoftInk);
        sketch.symbol({middle - half, y(step)}, space, code, color);
    }
};

void drawNoteNames(Sketch &sketch)
{
    // From C to C, so there are eight white keys for the eight names and syllables, and both Cs
    // are marked.
    const auto keys = sketch.keyboard({80, 60, 800, 330}, 40, 52, [](int key) { return key % 12 == 4 ? Orange : QColor(); });
    const QStringList syllables{"do", "re", "mi", "fa", "sol", "la", "si", "do"};
    int step = 0;
    // The map is sorted by key, so `step` walks the white keys from left to right. It goes up only
    // in the second text, after both have used it.
    for (const auto &[key, place] : keys)
        if (!film::isBlack(key)) {
            sketch.text({place.center().x(), 335}, 52, Ink, QString("CDEFGABC"[step]), Sketch::Bold);
            sketch.text({place.center().x(), 424}, 38, SoftInk, syllables[step++]);
        }
    // The bracket runs between the middles of the two Cs: white keys are 100 wide, which gives 130
    // and 830. The gap from 390 to 570 is for the words.
    sketch.line(Path{{130, 462}, {130, 488}, {390, 488}}, 3, Accent);
    sketch.line(Path{{830, 462}, {830, 488}, {570, 488}}, 3, Accent);
    sketch.text({480, 488}, 34, Accent, "一个八度");
}

void drawStaff(Sketch &sketch)
{
    const Staff staff{sketch, 370, 62};
    staff.lines(190, 770);
    for (int step = 0; step <= 8; ++step) {
        const bool onLine = step % 2 == 0;
        const QColor color = onLine ? Accent : Teal;
        // Lines and spaces alternate, so step / 2 gives the number of either: step 3 is the second
        // space, step 8 the fifth line.
        const QString name = QString("第%1%2").arg(QString("一二三四五")[step / 2]).arg(onLine ? "线" : "间");
        sketch.text({onLine ? 112.0 : 848.0, staff.y(step)}, 36, color, name);
        // Smaller than the staff's own notes, and 60 further right with each step, so that the
        // notes climb like stairs.
        sketch.symbol({206 + 60.0 * step, staff.y(step)}, 0.6 * staff.space, Whole, color);
    }
    sketch.text({480, 472}, 36, Ink, "位置越高，声音越高");
}

void drawClefs(Sketch &sketch)
{
    const Staff upper{sketch, 190, 28}, lower{sketch, 452, 28};
    upper.lines(110, 890);
    lower.lines(110, 890);
    sketch.box({109, upper.y(8), 3, lower.y(0) - upper.y(8)}, Ink);
    // Sized so that four of its spaces equal the height from the upper staff's top line to the
    // lower one's bottom line: (452 - 78) / 4 = 93.5.
    sketch.symbol({70, lower.y(0)}, (lower.y(0) - upper.y(8)) / 4, Brace);
    upper.sign(130, 2, GClef);
    lower.sign(130, 6, FClef);
    // Both hands set out from middle C at x 540, which is step -2 above and step 10 below. The
    // right hand climbs to G and the left goes down to F, ending on the lines their clefs name.
    // Middle C gets its own label after the loop.
    for (int i = 0; i < 5; ++i) {
        upper.note(540 + 76 * i, i - 2, Whole, i ? Ink : Accent);
        lower.note(540 - 72 * i, 10 - i, Whole, i ? Ink : Accent);
        if (i) {
            sketch.text({540.0 + 76 * i, 246}, 32, SoftInk, QString("CDEFG"[i]));
            sketch.text({540.0 - 72 * i, 286}, 32, SoftInk, QString("CBAGF"[i]));
        }
    }
    sketch.text({540, 264}, 30, Accent, "中央C", Sketch::Bold);
    sketch.text({350, 44}, 32, Ink, "高音谱号 · 右手");
    sketch.text({350, 490}, 32, Ink, "低音谱号 · 左手");
}

void drawValues(Sketch &sketch)
{
    const struct {
        const char *name, *beats;
        char16_t code;
    } values[] = {
        {"全音符", "4 拍", Whole}, {"二分音符", "2 拍", Half}, {"四分音符", "1 拍", Quarter}, {"八分音符", "半拍", Eighth}};
    double y = 92;
    int count = 1;
    for (const auto &value : values) {
        sketch.text({116, y - 20}, 34, Ink, value.name, Sketch::Bold);
        sketch.text({116, y + 22}, 30, Accent, value.beats);
        // Each row lasts four beats and has the same total width, shared by 1, 2, 4 and then 8
        // notes, so a box's width shows its note's length.
        const double width = 688.0 / count;
        for (int i = 0; i < count; ++i) {
            sketch.box({226 + i * width, y - 52, width - 8, 104}, White, 14);
            // Notes with a stem sit 28 lower, as the stem rises from the head.
            sketch.symbol({248 + i * width, y + (count == 1 ? 0 : 28)}, 20, value.code);
        }
        y += 118;
        count *= 2;
    }
}

void drawFirstTune(Sketch &sketch)
{
    // Fingers of the right hand, whose thumb is on middle C. The last note of each row is a half note.
    const QString rows[] = {"334554321123322", "334554321123211"};
    // BarGap is the extra room at each bar line.
    constexpr double Left = 176, BeatWidth = 43, BarGap = 16;
    for (int row = 0; row < 2; ++row) {
        const Staff staff{sketch, 200.0 + 230 * row, 21};
        staff.lines(40, 924);
        staff.sign(50, 2, GClef);
        if (row == 0)
            for (int step : {2, 6})
                staff.sign(112, step, Four);
        for (int beat = 0; beat < rows[row].size(); ++beat) {
            // beat / 4 is a division of whole numbers, the count of full bars so far: beat 10 is
            // moved by two gaps, 32 units.
            const double x = Left + beat * BeatWidth + beat / 4 * BarGap;
            // Finger 1 gives step -2, middle C, and finger 5 gives step 2, G. Beat 14 is the last
            // digit of a row, and its half note fills the bar.
            staff.note(x, rows[row][beat].digitValue() - 3, beat == 14 ? Half : Quarter);
            sketch.text({x, staff.y(11)}, 32, Accent, rows[row][beat], Sketch::Bold);
            // Halfway between the last note of one bar and the first of the next, which are 43 +
            // 16 apart.
            if (beat > 0 && beat % 4 == 0)
                staff.barLine(x - (BeatWidth + BarGap) / 2);
        }
        // The first row closes with a plain line at the staff's end, the second with a thin and a
        // thick one.
        staff.barLine(row ? 908 : 924);
        if (row)
            staff.barLine(921, 9);
    }
}

}

// The scale of 1.5 makes files of 1440 x 810 pixels from drawings laid out in the film's 960 x 540
// units. `folder` must end with a slash.
void makeDrawings(const QString &folder)
{
    const std::pair<const char *, void (*)(Sketch &)> drawings[] = {
        {"names", drawNoteNames}, {"staff", drawStaff}, {"clefs", drawClefs}, {"values", drawValues}, {"tune", drawFirstTune}};
    for (const auto &[name, draw] : drawings) {
        Sketch sketch({film::Width, film::Height}, Paper, 1.5);
        draw(sketch);
        sketch.save(folder + name + ".png");
    }
}

}
