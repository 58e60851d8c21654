#include "media/capture/Sources.h"

#include <QPainter>

#include <cmath>
#include <numbers>

static QImage testGround(const QColor &top, const QColor &bottom)
{
    QImage ground(1280, 720, QImage::Format_RGB32);
    QPainter painter(&ground);
    QLinearGradient wall(0, 0, 0, ground.height());
    wall.setStops({{0, top}, {1, bottom}});
    painter.fillRect(ground.rect(), wall);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);

    constexpr int KeyWidth = 40, KeysTop = 590;
    painter.fillRect(0, KeysTop - 30, ground.width(), 160, QColor(0x2b2622));
    for (int key = 0; key * KeyWidth < ground.width(); ++key)
        painter.fillRect(key * KeyWidth + 1, KeysTop, KeyWidth - 2, 130, QColor(0xfaf6ee));
    for (int key = 1; key * KeyWidth < ground.width(); ++key)
        if (key % 7 != 0 && key % 7 != 3)
            painter.fillRect(key * KeyWidth - 12, KeysTop, 24, 78, QColor(0x2b2622));

    painter.setBrush(QColor(0x7a4f35));
    painter.drawPolygon(QPolygon({{600, 170}, {680, 170}, {770, KeysTop - 30}, {510, KeysTop - 30}}));
    painter.setBrush(QColor(0xf0e4cf));
    painter.drawPolygon(QPolygon({{616, 196}, {664, 196}, {722, 470}, {558, 470}}));
    return ground;
}

QImage capture::testPicture(int camera, double seconds)
{
    static const QImage grounds[] = {testGround(0xe9dcc6, 0xcdb899), testGround(0xcfdde0, 0x9fb6bd)};
    QImage picture = grounds[camera % 2];
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(640, 490);
    painter.rotate(28 * std::cos(seconds * std::numbers::pi));
    painter.setPen(QPen(QColor(0x2b2622), 8, Qt::SolidLine, Qt::RoundCap));
    painter.drawLine(0, 0, 0, -350);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0xc8973f));
    painter.drawEllipse(QPoint(0, 0), 16, 16);
    painter.drawRoundedRect(-24, -270, 48, 44, 8, 8);
    painter.end();
    return picture;
}

std::vector<qint16> capture::testSound(qint64 tenth)
{
    std::vector<qint16> samples(SampleRateHz / 10 * Channels);
    for (size_t at = 0; tenth % 10 == 0 && at < samples.size(); ++at) {
        const double seconds = double(at / Channels) / SampleRateHz;
        samples[at] = qint16(2500 * std::exp(-150 * seconds) * std::sin(2 * std::numbers::pi * 1200 * seconds));
    }
    return samples;
}
