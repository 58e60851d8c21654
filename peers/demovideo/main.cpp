// qinfang-demovideo TITLE...: makes the demo videos of the server's songs in assets/videos; with --works, the videos and
// covers of its sample works in assets/works. Needs ffmpeg.
#include "SourceDir.h"
#include "peers/demovideo/Film.h"
#include "peers/demovideo/Keyboard.h"
#include "peers/demovideo/WorkFilms.h"
#include "peers/music/Songs.h"

#include <QGuiApplication>
#include <QImage>
#include <QPainter>

#include <iostream>
#include <map>

namespace {

using film::Height, film::isBlack, film::KeysTop, film::Pedal, film::Width;
using music::Stroke;

constexpr int BarsTop = 76;
constexpr int LeadInMs = 2000, FadeOutMs = 2000;
constexpr double PixelsPerMs = 0.12;

struct Performance {
    music::Piece piece;
    std::array<std::vector<Stroke>, 2> hands; // right, left
    int lengthMs = 0;

    std::vector<Stroke> strokes() const
    {
        std::vector<Stroke> both = hands[0];
        both.insert(both.end(), hands[1].begin(), hands[1].end());
        return both;
    }
};

Performance perform(const music::Piece &piece)
{
    Performance performance{piece, {}};
    for (int hand = 0; hand < 2; ++hand) {
        music::Piece alone = piece;
        for (music::Bar &bar : alone.bars)
            for (music::Voice &voice : bar.hands[1 - hand])
                for (music::Event &event : voice) {
                    event.pitches.clear();
                    event.pedal = false;
                }
        performance.hands[hand] = music::play(alone);
        for (Stroke &stroke : performance.hands[hand]) {
            stroke.time += LeadInMs;
            performance.lengthMs = std::max(performance.lengthMs, stroke.time + stroke.length + FadeOutMs);
        }
    }
    return performance;
}

/// Bars that fall onto the part of the keyboard that the piece uses, a colour for each hand.
class Picture {
public:
    explicit Picture(const Performance &performance) : m_performance(performance), m_keys(film::keysFor(performance.strokes())) {}

    QImage at(int timeMs) const
    {
        QImage image(Width, Height, QImage::Format_RGB32);
        image.fill(QColor("#26211d"));
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        drawKeys(painter, drawBars(painter, timeMs));
        drawHeading(painter);
        return image;
    }

private:
    static QColor colorOf(int hand) { return QColor(hand ? "#5fa8a0" : "#e8944a"); }

    /// Gives the keys that are down, each with its hand's colour.
    std::map<int, QColor> drawBars(QPainter &painter, int timeMs) const
    {
        for (const auto &[key, place] : m_keys)
            if (key % 12 == 4)
                painter.fillRect(QRectF(place.left(), BarsTop, 1, KeysTop - BarsTop), QColor("#3b342c"));
        std::map<int, QColor> down;
        painter.setPen(Qt::NoPen);
        for (int hand = 0; hand < 2; ++hand)
            for (const Stroke &stroke : m_performance.hands[hand]) {
                const double bottom = KeysTop - (stroke.time - timeMs) * PixelsPerMs, height = stroke.length * PixelsPerMs;
                if (stroke.key == Pedal || bottom < BarsTop || bottom - height >= KeysTop)
                    continue;
                const QRectF &key = m_keys.at(stroke.key);
                painter.setBrush(colorOf(hand).darker(isBlack(stroke.key) ? 125 : 100));
                painter.drawRoundedRect(QRectF(key.left() + 2, bottom - height + 1, key.width() - 4, height - 1), 5, 5);
                if (stroke.time <= timeMs)
                    down[stroke.key] = colorOf(hand);
            }
        return down;
    }

    void drawKeys(QPainter &painter, const std::map<int, QColor> &down) const
    {
        film::drawKeys(painter, m_keys, down);
        write(painter, m_keys.at(40).adjusted(0, 0, 0, -6), Qt::AlignHCenter | Qt::AlignBottom, 14, QColor("#7a6f60"), "C4");
    }

    void drawHeading(QPainter &painter) const
    {
        painter.fillRect(0, 0, Width, BarsTop, QColor("#1c1815"));
        const QRectF line(32, 0, Width - 64, BarsTop);
        const music::Piece &piece = m_performance.piece;
        write(painter, line, Qt::AlignVCenter, 30, QColor("#f6efe1"), piece.title + " · " + piece.composer);
        write(painter, line.adjusted(0, 0, -110, 0), Qt::AlignVCenter | Qt::AlignRight, 24, colorOf(1), "● 左手");
        write(painter, line, Qt::AlignVCenter | Qt::AlignRight, 24, colorOf(0), "● 右手");
    }

    static void write(QPainter &painter, const QRectF &place, int alignment, int pixels, const QColor &color, const QString &text)
    {
        QFont font("Noto Sans CJK SC");
        font.setPixelSize(pixels);
        painter.setFont(font);
        painter.setPen(color);
        painter.drawText(place, alignment, text);
    }

    const Performance &m_performance;
    const film::Keys m_keys;
};

void filmPiece(const Performance &performance, const QString &file)
{
    const Picture picture(performance);
    film::write(file, {performance.strokes(), performance.lengthMs, [&](int timeMs) { return picture.at(timeMs); }});
}

}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication application(argc, argv);
    try {
        if (application.arguments().contains("--works")) {
            film::filmWorks(QF_SOURCE_DIR "/assets/works");
            return 0;
        }
        const auto songs = music::records();
        for (const QString &title : application.arguments().mid(1)) {
            const auto song = std::ranges::find(songs, title, &QK::WebAPI::Client::Music::Title);
            if (song == songs.end())
                throw std::runtime_error("there is no song " + title.toStdString());
            filmPiece(perform(*music::pieceOf(song->SID)), QF_SOURCE_DIR "/assets/videos/" + song->SID + ".mp4");
        }
    } catch (const std::exception &error) {
        std::cerr << "qinfang-demovideo: " << error.what() << "\n";
        return 1;
    }
    return 0;
}
