#include "peers/demovideo/WorkFilms.h"

#include "peers/demovideo/Keyboard.h"
#include "peers/music/Performances.h"

namespace film {
namespace {

struct Look {
    const char *top, *bottom, *accent, *notes, *disc = "#f8f1e3";
};
constexpr Look looks[] = {
    {"#232c4d", "#4b5687", "#eeb63c", "#f6d98a"},
    {"#f3e6d2", "#e3c9ab", "#b5553c", "#c9744f"},
    {"#e6efdc", "#bcd5b5", "#4f8a5b", "#5e9468", "#9cc39a"},
    {"#d5e3e0", "#8fb3ad", "#3f7d5c", "#2f6660"},
    {"#6e2620", "#b0523a", "#d98a2b", "#ffd9a0"},
    {"#f6e4e0", "#e2b7b6", "#b83a4b", "#b9566a"},
};
static_assert(std::size(looks) == std::size(music::performances));

/// The song's picture over a keyboard, from whose keys the notes rise as they are struck.
class Stage {
public:
    Stage(const music::Performance &performance, const Look &look)
        : m_strokes(performance.strokes()), m_keys(keysFor(m_strokes)), m_look(look), m_motif(performance.piece().picture)
    {
        for (music::Stroke &stroke : m_strokes)
            stroke.time += performance.offsetMs;
    }
    const std::vector<music::Stroke> &strokes() const { return m_strokes; }

    QImage at(int timeMs, double scale = 1) const
    {
        QImage image(QSize(Width, Height) * scale, QImage::Format_RGB32);
        QPainter painter(&image);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.scale(scale, scale);
        QLinearGradient wall(0, 0, 0, KeysTop);
        wall.setStops({{0, m_look.top}, {1, m_look.bottom}});
        painter.fillRect(0, 0, Width, Height, wall);
        painter.setPen(Qt::NoPen);
        const auto down = drawNotes(painter, timeMs);
        drawMotif(painter);
        painter.fillRect(0, KeysTop - 12, Width, 12, QColor("#26211d"));
        drawKeys(painter, m_keys, down);
        painter.end();
        return image;
    }

private:
    std::map<int, QColor> drawNotes(QPainter &painter, int timeMs) const
    {
        constexpr double PixelsPerMs = 0.1;
        QLinearGradient fading(0, 30, 0, KeysTop);
        QColor clear(m_look.notes);
        clear.setAlpha(0);
        fading.setStops({{0, clear}, {1, m_look.notes}});
        painter.setBrush(fading);
        std::map<int, QColor> down;
        for (const music::Stroke &stroke : m_strokes) {
            const double top = KeysTop - 12 - (timeMs - stroke.time) * PixelsPerMs, height = stroke.length * PixelsPerMs;
            if (stroke.key == Pedal || stroke.time > timeMs || top + height < 0)
                continue;
            const QRectF &key = m_keys.at(stroke.key);
            painter.drawRoundedRect(QRectF(key.center().x() - 7, top, 14, std::max(height - 2, 14.0)), 7, 7);
            if (timeMs < stroke.time + stroke.length)
                down[stroke.key] = m_look.accent;
        }
        return down;
    }

    void drawMotif(QPainter &painter) const
    {
        painter.save();
        painter.translate(Width / 2, 178);
        painter.setBrush(QColor(m_look.disc));
        painter.drawEllipse(QPointF(), 132, 132);
        painter.scale(0.95, 0.95);
        music::drawMotif(painter, m_motif, m_look.accent, QColor("#3b342c"));
        painter.restore();
    }

    std::vector<music::Stroke> m_strokes;
    const Keys m_keys;
    const Look m_look;
    const QString m_motif;
};

}

void filmWorks(const QString &folder)
{
    for (const Look *look = looks; const music::Performance &performance : music::performances) {
        const Stage stage(performance, *look++);
        const QString file = folder + '/' + performance.name;
        const int lengthMs = performance.videoLengthMs();
        if (!stage.at(lengthMs * 2 / 3, 4 / 3.0).save(file + ".jpg", nullptr, 85))
            throw std::runtime_error("can't write " + file.toStdString() + ".jpg");
        write(file + ".mp4", {stage.strokes(), lengthMs, [&](int timeMs) { return stage.at(timeMs); }, 34, 4});
    }
}

}
