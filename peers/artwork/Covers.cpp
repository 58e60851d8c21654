// The covers of the nine textbooks, and the pictures that stand for their authors.
#include "Artwork.h"
#include "Sketch.h"
#include "peers/music/Piece.h"

namespace artwork {
namespace {

// The motif is a name that music::drawMotif looks at, and the file is the part of the picture's
// name that cover and author share.
struct Cover {
    const char *file, *color, *motif;
    const char *above, *title, *below;
    const char *seal; ///< the author's first character; empty for a book without one
};

constexpr Cover covers[] = {
    {"welunse1", "#b5532a", "sun", "马提·韦伦斯", "钢琴练习曲", "第一册", "韦"},
    {"welunse2", "#47774f", "bamboo", "马提·韦伦斯", "钢琴练习曲", "第二册", "韦"},
    {"welunse3", "#3c4f80", "moon", "马提·韦伦斯", "钢琴练习曲", "第三册", "韦"},
    {"tuwa", "#2f737c", "boat", "欧瑞克·图瓦", "钢琴练习曲", "练习曲 · 手指 · 音阶", "图"},
    {"salony", "#8c3345", "fan", "萨洛尼", "599", "钢琴练习曲", "萨"},
    {"saifu", "#5d4d86", "fingers", "塞弗", "钢琴练习曲", "手指的基本功", "塞"},
    {"simple", "#b8801c", "bee", "初级曲目", "简单易上手", "的钢琴曲", ""},
    {"graded", "#a3312a", "lantern", "中国音协", "全国钢琴考级", "演奏曲 · 一至二级", ""},
    {"centre", "#2c4a5e", "crown", "中央音乐学院", "钢琴考级教程", "演奏曲 · 一至六级", ""},
};

// Moves the origin to the middle of the disc and scales so that 132 of the motif's units reach its
// rim: a radius of 200 enlarges it about 1.5 times. Restoring the painter keeps this from shifting
// whatever is drawn next.
void drawMotif(Sketch &sketch, const Cover &cover, QPointF middle, double radius)
{
    sketch.disc(middle, radius, Paper);
    sketch.painter().save();
    sketch.painter().translate(middle);
    sketch.painter().scale(radius / 132, radius / 132);
    music::drawMotif(sketch.painter(), cover.motif, cover.color, Ink);
    sketch.painter().restore();
}

void drawCover(const Cover &cover, const QString &file)
{
    // Texts and motif are centred on what the spine leaves free: (500 + 34) / 2 = 267.
    constexpr int Width = 500, Height = 700, Spine = 34, Middle = (Width + Spine) / 2;
    const QColor cloth(cover.color), gilt("#f0d9a8");
    Sketch sketch({Width, Height}, cloth);
    // Two octaves, C to B. They reach 2 units below the picture, which cuts off the lower outline,
    // and the strips painted next cover the upper and left edges.
    sketch.keyboard({Spine, 630, Width - Spine, 72}, 28, 51, [](int) { return QColor(); });
    sketch.box({0, 622, Width, 8}, cloth.darker(150));
    sketch.box({0, 0, Spine, Height}, cloth.darker(128));
    sketch.box({Spine - 4, 0, 4, Height}, cloth.darker(165));
    sketch.box({Spine, 0, 3, 622}, cloth.lighter(122));
    // The gilt again, but translucent, set 24 units in from the spine, the edges and the strip
    // above the keys.
    sketch.frame({Spine + 24, 24, Width - Spine - 48, 574}, 2, QColor(240, 217, 168, 150));

    const QString title = cover.title;
    sketch.text({Middle, 82}, 46, gilt, cover.above, Sketch::Serif);
    // Longer titles get smaller letters to fit the width: "599" gets 100, five characters 72 and
    // six 62.
    sketch.text({Middle, 160}, title.size() <= 3 ? 100 : title.size() <= 5 ? 72 : 62, White, title, Sketch::Serif);
    sketch.text({Middle, 238}, 36, gilt, cover.below);
    drawMotif(sketch, cover, {Middle, 428}, 142);
    sketch.save(file);
}

/// No likeness: a pianist seen from the side, and a seal with the author's first character.
void drawAuthor(const Cover &cover, const QString &file)
{
    const QColor cloth(cover.color);
    Sketch sketch({480, 480}, cloth);
    // An empty seal has a terminator as its first character. Such a book shows its motif, larger,
    // in place of a pianist.
    if (!*cover.seal) {
        drawMotif(sketch, cover, {240, 240}, 200);
        return sketch.save(file);
    }
    sketch.disc({240, 240}, 200, Paper);
    sketch.shape(Path{{268, 244}, {392, 150}, {398, 158}, {282, 244}}, Ink);
    sketch.line(Path{{366, 178}, {366, 246}}, 4, Ink);
    sketch.box({252, 244, 160, 46}, Ink, 8);
    sketch.box({222, 272, 50, 18}, Ink, 3);
    sketch.box({224, 265, 28, 7}, Line);
    for (double x : {272, 372})
        sketch.line(Path{{x, 286}, {x, 360}}, 11, Ink);
    sketch.box({104, 312, 80, 13}, SoftInk, 5);
    for (double x : {116, 172})
        sketch.line(Path{{x, 322}, {x, 362}}, 7, SoftInk);
    sketch.line(Path{{150, 300}, {208, 304}, {214, 356}, {232, 357}}, 19, Ink);
    // The pianist wears the cover's colour, and the sleeve is a darker shade so that the arm
    // stands out.
    sketch.line(Path{{146, 288}, {154, 222}}, 44, cloth);
    sketch.line(Path{{156, 218}, {178, 260}, {232, 256}}, 14, cloth.darker(135));
    sketch.disc({162, 170}, 24, Ink);
    // The seal comes last and lies over the paper disc.
    sketch.box({212, 82, 72, 72}, cloth, 12);
    sketch.text({248, 117}, 52, White, cover.seal, Sketch::Serif);
    sketch.save(file);
}

}

// Two pictures for each book. The names are simply appended, so `folder` must end with a slash,
// and the .jpg ending is what selects the format and quality in Sketch::save.
void makeCovers(const QString &folder)
{
    for (const Cover &cover : covers) {
        drawCover(cover, folder + "cover-" + cover.file + ".jpg");
        drawAuthor(cover, folder + "author-" + cover.file + ".jpg");
    }
}

}
