// The five clips of the lesson. Each is a few steps of equal length, with a caption for each.
#include "Artwork.h"
#include "Sketch.h"
#include "peers/demovideo/Film.h"

namespace artwork {
namespace {

using music::Stroke;

// A step lasts as long as its caption stays on screen. Keys are numbered 1 to 88 from the left end
// of the piano, which puts middle C at 40.
constexpr int StepMs = 3500, MiddleC = 40;
constexpr int FiveFingers[] = {0, 2, 4, 5, 7}; // half steps above C

/// A point in a clip's time.
struct Moment {
    int timeMs;
    // Only a reference: the strokes belong to the clip, which has to outlive the moment.
    const std::vector<Stroke> &strokes;

    // Counts from 0 and serves as an index into captions and guides, so timeMs must stay below the
    // number of captions times StepMs.
    int step() const { return timeMs / StepMs; }
    /// 0 before that step, rising smoothly to 1 in its first second or so.
    double since(int step) const { return ease((timeMs - step * StepMs - 300) / 1100.0); }
    /// How far a key, or any key, is down, from 0 to 1. A soft stroke goes down more slowly.
    double depth(int key = 0) const
    {
        // Stays 0 when no stroke matches. Where strokes overlap, the deepest one counts.
        double deepest = 0;
        for (const Stroke &stroke : strokes)
            if (key == 0 || stroke.key == key) {
                // Reaches 1 just as the stroke sounds, having set out 36000 / force ms earlier:
                // 400 ms for a force of 90, about 82 ms for one of 440.
                const double down = 1 + (timeMs - stroke.time) * stroke.force / 36000.0;
                // The release term is 1 or more while the key is held and drops to 0 in the 160 ms
                // after. The smaller of the two terms gives the whole way down and up, and ease()
                // cuts off what lies outside 0 to 1.
                deepest = std::max(deepest, ease(std::min(down, 1 - (timeMs - stroke.time - stroke.length) / 160.0)));
            }
        return deepest;
    }
    // The clamp makes the ends exact: since() is 0 until 300 ms into its step and exactly 1 from
    // 1400 ms on, so drawPosture can compare with ==.
    static double ease(double part)
    {
        part = std::clamp(part, 0.0, 1.0);
        return part * part * (3 - 2 * part);
    }
};

QPointF between(QPointF from, QPointF to, double part) { return from + (to - from) * part; }

void guide(Sketch &sketch, QPointF from, QPointF to) { sketch.line(Path{from, to}, 4, Accent, Qt::DotLine); }

// Builds the pupil as a chain of joints, each placed relative to an earlier one, so that a change
// to the hip moves the whole body. What is painted later lies in front.
void drawPosture(Sketch &sketch, const Moment &now)
{
    const QColor wood("#9a6a40"), trousers("#46598c");
    sketch.line(Path{{150, 442}, {810, 442}}, 4, Line);
    sketch.box({640, 90, 110, 350}, Ink, 8);
    sketch.box({530, 252, 130, 30}, Ink, 5);
    sketch.box({534, 241, 106, 11}, White);
    sketch.box({574, 233, 66, 9}, Ink);
    sketch.line(Path{{612, 196}, {634, 116}}, 7, Line);
    sketch.box({282, 330, 130, 22}, wood, 8);
    for (double x : {300, 394})
        sketch.line(Path{{x, 350}, {x, 436}}, 12, wood);

    // Each step corrects one fault. The earlier corrections stay, because since() keeps at 1 once
    // its step is over.
    const double forward = now.since(0), upright = now.since(1), arms = now.since(2), feet = now.since(3);
    const QPointF hip = between({318, 306}, {380, 306}, forward), knee = hip + QPointF(112, 10);
    const QPointF ankle = knee + between({-36, 94}, {8, 112}, feet);
    const QPointF back = hip + between({-8, -72}, {4, -72}, upright), shoulder = hip + between({36, -124}, {10, -142}, upright);
    const QPointF head = shoulder + between({50, -42}, {8, -68}, upright);
    const QPointF elbow = shoulder + between({4, 68}, {34, 62}, arms), wrist = elbow + between({58, 42}, {98, -2}, arms);
    sketch.line(Path{ankle, ankle + between({26, 18}, {38, 0}, feet)}, 24, Ink);
    // The trousers stop at 86% of the way to the ankle, which leaves the shoe in sight.
    sketch.line(Path{hip, knee, between(knee, ankle, 0.86)}, 38, trousers);
    sketch.line(Path{shoulder, head}, 22, Skin);
    sketch.line(Path{hip - QPointF(0, 8), back, shoulder}, 62, Teal);
    sketch.disc(head - QPointF(5, 5), 35, Ink);
    sketch.disc(head + QPointF(5, 4), 29, Skin);
    sketch.disc(head + QPointF(20, 0), 3.5, Ink);
    sketch.line(Path{elbow, wrist, wrist + QPointF(22, -3)}, 20, Skin);
    sketch.line(Path{wrist + QPointF(22, -5), wrist + QPointF(36, 0), wrist + QPointF(40, 12)}, 11, Skin);
    // Comes after the forearm, so that the sleeve covers the joint at the elbow.
    sketch.line(Path{shoulder, elbow}, 27, Teal.darker(125));

    // One guide for each step, beside the part its caption speaks of. The first runs from 347 to
    // 412, the front half of a bench that spans 282 to 412. A fifth caption would need a fifth
    // guide.
    const QLineF guides[] = {{347, 366, 412, 366}, {334, 70, 334, 316}, {420, 202, 580, 202}, {470, 452, 570, 452}};
    guide(sketch, guides[now.step()].p1(), guides[now.step()].p2());
    // The pupil starts slumped, which must not be taken for the model.
    const bool seated = feet == 1;
    sketch.text({150, 90}, 48, seated ? Teal : Accent, seated ? "坐好了" : "还没坐好", Sketch::Bold);
}

/// A hand over a key, seen from the side. `arch` goes from flat to round, `level` from a sunken wrist to a level one.
void drawHandFromSide(Sketch &sketch, double arch, double level, double depth)
{
    sketch.box({470, 414, 440, 26}, Ink);
    sketch.box({474, 376, 420, 38}, Line);
    // The key tilts like a lever: its front edge sinks by 20 at full depth while the far end at
    // 894 stays put.
    sketch.shape(Path{{474, 376 + 20 * depth}, {894, 376}, {894, 412}, {474, 412 + 20 * depth}}, depth > 0.9 ? Orange : White);
    sketch.box({740, 348, 154, 29}, Ink, 5);
    sketch.box({880, 190, 40, 250}, Ink, 6);

    const QPointF elbow(-40, 262), wrist = between({330, 350}, {330, 262 + 5 * depth}, level);
    const QPointF knuckle = between({500, 322}, {500, 228 + 4 * depth}, arch);
    // `back` moves the finger to the left, the knuckle by only half as much, and `sink` lowers the
    // tip. At the tip's x of 646 the tilted key has gone down 20 * (894 - 646) / 420, about 12,
    // which is why the playing finger gets a sink of 12 * depth.
    const auto finger = [&](double back, double sink) {
        const QPointF shift(-back, 0);
        return Path{knuckle + shift / 2, between({596, 338}, {596, 252 + sink / 2}, arch) + shift,
                    between({660, 350}, {638, 310 + sink}, arch) + shift, between({712, 358}, {646, 358 + sink}, arch) + shift};
    };
    // Paints all parts in the edge colour, 6 wider, before any in its own colour. Done part by
    // part, the outlines would cut through the hand at each joint.
    const auto limbs = [&](std::initializer_list<std::pair<Path, double>> parts, const QColor &color) {
        for (const auto &[points, width] : parts)
            sketch.line(points, width + 6, SkinEdge);
        for (const auto &[points, width] : parts)
            sketch.line(points, width, color);
    };
    // The neighbouring finger, 32 further right and darker. It goes first, so the hand lies in
    // front of it.
    limbs({{finger(-32, 0), 32}}, Skin.darker(108));
    const QPointF ball = between(wrist, knuckle, 0.4) + QPointF(0, 24);
    limbs({{{elbow, wrist}, 84},
           {{wrist, knuckle + QPointF(0, 12)}, 72},
           {{wrist, ball}, 76},
           {finger(0, 12 * depth), 34},
           {{ball, between({470, 366}, {466, 330}, arch), {540, 356}}, 38}},
          Skin);
    // The sleeve hides the first 40% of the forearm.
    sketch.line(Path{elbow, between(elbow, wrist, 0.4)}, 104, Teal);
}

void drawHandShape(Sketch &sketch, const Moment &now)
{
    // The ball grows under the hand in step 1 and fades away in step 2. It is painted before the
    // hand, which then seems to hold it.
    if (now.step() == 1 || now.step() == 2)
        sketch.disc({556, 312}, 60 * now.since(1), QColor(232, 148, 74, now.step() == 1 ? 200 : int(200 * (1 - now.since(2)))));
    // The wrist rises halfway with the arch in step 1 and the rest of the way in step 2. No key is
    // given to depth(), so any stroke moves the finger.
    drawHandFromSide(sketch, now.since(1), (now.since(1) + now.since(2)) / 2, now.depth());
    if (now.step() == 2)
        guide(sketch, {150, 180}, {540, 180});
    sketch.text({480, 90}, 48, now.step() ? Teal : Accent, now.step() ? "手指弯，手腕平" : "这样不对", Sketch::Bold);
}

void drawTouch(Sketch &sketch, const Moment &now)
{
    drawHandFromSide(sketch, 1, 1, now.depth());
    for (const Stroke &stroke : now.strokes) {
        // The part of the stroke that has passed: from 0 up to 1 while it sounds. The cast keeps
        // this from being a division of whole numbers.
        const double heard = double(now.timeMs - stroke.time) / stroke.length;
        if (heard >= 0 && heard < 1)
            for (int ring = 3; ring > 0; --ring)
                sketch.disc({740, 120}, ring * (8 + stroke.force / 18.0) * (1 - 0.3 * heard), QColor(232, 148, 74, 90));
    }
    // The note darkens only while the key is nearly at the bottom.
    sketch.symbol({726, 140}, 16, 0xE1D5, now.depth() > 0.9 ? Ink : Line);
}

void drawFingers(Sketch &sketch, const Moment &now)
{
    // The right hand's fingers from thumb to little finger, each from root to tip, relative to the
    // middle of the hand. The left hand is the same figure mirrored by `side`.
    const QLineF fingers[] = {
        {-44, 66, -138, -14}, {-52, -30, -76, -160}, {-8, -40, -10, -186}, {34, -34, 52, -168}, {62, -6, 108, -112}};
    for (int side : {-1, 1}) {
        const auto at = [side](QPointF point) { return QPointF(480 + side * (220 + point.x()), 286 + point.y()); };
        // First the whole hand 6 wider in the edge colour, then the hand itself, so that no
        // outline shows between palm and fingers.
        for (int edge : {6, 0}) {
            const QColor color = edge ? SkinEdge : Skin;
            sketch.line(Path{at({4, 60}), at({4, 200})}, 104 + edge, color);
            sketch.line(Path{at({4, 10}), at({4, 44})}, 156 + edge, color);
            for (const QLineF &finger : fingers)
                sketch.line(Path{at(finger.p1()), at(finger.p2())}, 42 + edge, color);
        }
        sketch.text(at({4, 36}), 36, SoftInk, side < 0 ? "左手" : "右手");
        for (int finger = 0; finger < 5; ++finger) {
            // The right thumb is on middle C and its little finger on 47. The left hand lies an
            // octave lower and counts the other way: its thumb is on 28 + 7 = 35, its little
            // finger on 28.
            const double depth = now.depth(side > 0 ? MiddleC + FiveFingers[finger] : MiddleC - 12 + FiveFingers[4 - finger]);
            // A position above 1 lies beyond the line's end, here 54 units past the fingertip.
            const QPointF tip = at(fingers[finger].pointAt(1 + 54 / fingers[finger].length()));
            sketch.disc(tip, 24 + 5 * depth, depth > 0.5 ? Accent : White);
            sketch.text(tip, 34, depth > 0.5 ? White : Ink, QString::number(finger + 1), Sketch::Bold);
        }
    }
}

void drawMiddleC(Sketch &sketch, const Moment &now)
{
    // Step 0 tells the groups of two black keys from the groups of three, step 1 leaves only the
    // twos, step 2 marks each C and step 3 middle C alone. A marked C changes colour while it is
    // pressed.
    const auto colorOf = [&](int key) {
        const int note = (key + 8) % 12; // 0 is C
        if (now.step() == 0)
            return note == 1 || note == 3 ? Orange : film::isBlack(key) ? Teal : QColor();
        if (now.step() == 1)
            return note == 1 || note == 3 ? Orange : QColor();
        return key == MiddleC || (now.step() == 2 && note == 0) ? now.depth(key) > 0.5 ? Accent : Orange : QColor();
    };
    // Both ends must be white keys, as keyboard() asks: 28 is a C and 56 an E.
    constexpr int Low = 28, High = 56;
    // The whole piano comes first, since its key places say where the wedge to the enlarged part
    // begins.
    const auto whole = sketch.keyboard({40, 44, 880, 84}, 1, 88, colorOf);
    sketch.shape(Path{whole.at(Low).bottomLeft(), whole.at(High).bottomRight(), {920, 196}, {40, 196}},
                 QColor(207, 195, 174, 110));
    for (const auto &[key, place] : sketch.keyboard({40, 196, 880, 236}, Low, High, colorOf))
        if (key == MiddleC ? now.step() >= 2 : key % 12 == 4 && now.step() == 2)
            sketch.text({place.center().x(), 394}, 40, Ink, "C", Sketch::Bold);
    if (now.step() == 3)
        sketch.text({whole.at(MiddleC).center().x(), 162}, 34, Accent, "中央C", Sketch::Bold);
}

struct Clip {
    const char *name;
    void (*draw)(Sketch &, const Moment &);
    // One caption for each step, so their number also sets the clip's length.
    QStringList captions;
    std::vector<Stroke> strokes;
};

/// These keys one after the other, spread over a step.
std::vector<Stroke> inStep(int step, const std::vector<int> &keys, int force = 220)
{
    // Five keys get 560 ms each and sound for 336, the last until 3076 ms, so the strokes end
    // within their step. `keys` must not be empty, as its size is a divisor.
    const int shareMs = (StepMs - 700) / int(keys.size());
    std::vector<Stroke> strokes;
    for (int key : keys)
        strokes.push_back({step * StepMs + 500 + int(strokes.size()) * shareMs, key, force, shareMs * 6 / 10});
    return strokes;
}

// The parts need not be in order of time. Two of them for the same step with equally many keys
// sound together, as both thumbs do in the fingers clip.
std::vector<Stroke> joined(std::initializer_list<std::vector<Stroke>> parts)
{
    std::vector<Stroke> all;
    for (const auto &part : parts)
        all.insert(all.end(), part.begin(), part.end());
    return all;
}

// The drawing functions go by step numbers, so captions, strokes and drawing have to be changed
// together.
std::vector<Clip> clips()
{
    return {
        {"posture",
         drawPosture,
         {"坐在琴凳的前半部分", "背挺直，肩放松", "前臂和键盘差不多一样高", "双脚平放，踩稳"},
         joined({inStep(0, {40}), inStep(1, {44}), inStep(2, {47}), inStep(3, {52})})},
        {"hand",
         drawHandShape,
         {"手指伸直、手腕下塌，就使不上力", "像轻轻握着一个小球", "手腕放平，和前臂连成一线", "用指尖弹，关节不要塌"},
         inStep(3, {42, 42, 42})},
        {"fingers",
         drawFingers,
         {"右手：从拇指到小指，1 2 3 4 5", "左手：也是从拇指数起", "两只手的拇指都是 1 指", "两只手的小指都是 5 指"},
         joined({inStep(0, {40, 42, 44, 45, 47}), inStep(1, {35, 33, 32, 30, 28}), inStep(2, {40, 40}), inStep(2, {35, 35}),
                 inStep(3, {47, 47}), inStep(3, {28, 28})})},
        {"touch",
         drawTouch,
         {"指尖贴着琴键，一直弹到底", "下键慢，声音轻", "下键快，声音响", "放开琴键，声音就停"},
         joined({inStep(0, {42, 42}), inStep(1, {42, 42, 42}, 90), inStep(2, {42, 42, 42}, 440), inStep(3, {42})})},
        {"middle-c",
         drawMiddleC,
         {"黑键两个一组、三个一组", "先找到两个一组的黑键", "紧挨在它们左边的白键是 C", "最靠近键盘中间的，就是中央C"},
         joined({inStep(1, {41, 43}), inStep(2, {28, 40, 52}), inStep(3, {40, 40})})},
    };
}

}

void makeClips(const QString &folder)
{
    // The list lives until the loop ends, and film::write calls frameAt only before it returns, so
    // the references to the clip stay valid.
    for (const Clip &clip : clips()) {
        const auto frameAt = [&](int timeMs) {
            const Moment now{timeMs, clip.strokes};
            // Drawn at scale 1, because the film takes frames of exactly Width x Height.
            Sketch sketch({film::Width, film::Height}, Paper);
            clip.draw(sketch, now);
            sketch.box({0, 462, film::Width, 78}, Ink);
            sketch.text({film::Width / 2.0, 501}, 38, White, clip.captions[now.step()]);
            return sketch.finish();
        };
        // `folder` has to end with a slash. The 25 asks for a sharper picture than the film's
        // default of 35.
        film::write(folder + clip.name + ".mp4", {clip.strokes, int(clip.captions.size()) * StepMs, frameAt, 25});
    }
}

}
