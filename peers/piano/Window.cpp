#include "peers/piano/Window.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QPainterPath>
#include <QTouchEvent>

#include <algorithm>
#include <cmath>

namespace peers {

namespace {
constexpr int FirstTyped = 40; // middle C
constexpr int TypedForce = 300;

bool isBlack(int key)
{
    int tone = (key + 8) % 12; // 0 is C
    return tone == 1 || tone == 3 || tone == 6 || tone == 8 || tone == 10;
}

// Two rows of letters as on every small keyboard: white keys, and the black ones above them.
struct Letter {
    int qtKey;
    int step;   // half tones from C
    bool shown; // some tones lie on both rows
};
constexpr Letter Letters[] = {
    {Qt::Key_Z, 0, true},  {Qt::Key_S, 1, true},  {Qt::Key_X, 2, true},       {Qt::Key_D, 3, true},   {Qt::Key_C, 4, true},
    {Qt::Key_V, 5, true},  {Qt::Key_G, 6, true},  {Qt::Key_B, 7, true},       {Qt::Key_H, 8, true},   {Qt::Key_N, 9, true},
    {Qt::Key_J, 10, true}, {Qt::Key_M, 11, true}, {Qt::Key_Comma, 12, false}, {Qt::Key_L, 13, false}, {Qt::Key_Period, 14, false},
    {Qt::Key_Q, 12, true}, {Qt::Key_2, 13, true}, {Qt::Key_W, 14, true},      {Qt::Key_3, 15, true},  {Qt::Key_E, 16, true},
    {Qt::Key_R, 17, true}, {Qt::Key_5, 18, true}, {Qt::Key_T, 19, true},      {Qt::Key_6, 20, true},  {Qt::Key_Y, 21, true},
    {Qt::Key_7, 22, true}, {Qt::Key_U, 23, true}, {Qt::Key_I, 24, true}};

QString nameOfMode(PianoPeer::WorkMode mode)
{
    using M = PianoPeer::WorkMode;
    switch (mode) {
    case M::WaitConnect: return QStringLiteral("等待连接");
    case M::Connected: return QStringLiteral("已连接");
    case M::AutoPlay: return QStringLiteral("自动演奏");
    case M::Acquisition: return QStringLiteral("采集弹奏");
    case M::LivePlay: return QStringLiteral("直播演奏");
    case M::DirectPlay: return QStringLiteral("直接弹奏");
    case M::ConfigNetWork: return QStringLiteral("配置网络");
    default: return {};
    }
}

QString textOf(const PianoPeer::Status &status)
{
    auto version = [](auto bytes) { return QStringLiteral("%1.%2").arg(bytes[0]).arg(bytes[1]); };
    QString text = QStringLiteral("固件 ") + version(status.firmware);
    if (status.nextFirmware != status.firmware)
        text += QStringLiteral("（重启后 %1）").arg(version(status.nextFirmware));
    return status.network.empty() ? text : text + QStringLiteral("　Wi-Fi ") + QString::fromStdString(status.network);
}

QFont font(double pixels, int weight = QFont::Normal)
{
    QFont font;
    font.setPixelSize(std::max(8, int(std::lround(pixels))));
    font.setWeight(QFont::Weight(weight));
    return font;
}

QLinearGradient down(const QRectF &r, std::initializer_list<std::pair<double, QColor>> stops)
{
    QLinearGradient gradient(r.topLeft(), r.bottomLeft());
    for (auto &[at, colour] : stops)
        gradient.setColorAt(at, colour);
    return gradient;
}

const QColor Amber(0xff, 0xa0, 0x2e), Gold(0xd9, 0xb8, 0x7c), Dim(0x9b, 0x8d, 0x7c);
}

Window::Window(PianoPeer &piano, const QString &address) : piano(piano), address(address)
{
    setTitle(QStringLiteral("琴房 · 钢琴"));
    setMinimumSize({480, 200});
    resize(1200, 400);
    auto here = [this](auto work) { QMetaObject::invokeMethod(this, work, Qt::QueuedConnection); };
    moves = piano.Moves.subscribe([=, this](uint8_t key, uint16_t force) { here([=, this] { moved(key, force); }); });
    modes = piano.ModeChanges.subscribe([=, this](PianoPeer::WorkMode) { here([this] { update(); }); });
    changes = piano.StatusChanges.subscribe([=, this](const PianoPeer::Status &) { here([this] { update(); }); });
}

void Window::layOut()
{
    double w = width(), h = height();
    double top = std::round(std::clamp(h * 0.19, 52., 84.)), bottom = std::round(std::clamp(h * 0.17, 46., 72.));
    double side = std::round(std::max(10., w * 0.018));
    keyboard = QRectF(side, top, w - 2 * side, h - top - bottom);
    double white = keyboard.width() / 52;
    double blackWidth = white * 0.6, blackHeight = keyboard.height() * 0.63;
    int whites = 0;
    for (int key = 1; key <= 88; ++key) {
        if (!isBlack(key)) {
            double left = std::round(keyboard.x() + white * whites++); // whole pixels: even gaps
            places[key] = QRectF(left, keyboard.y(), std::round(keyboard.x() + white * whites) - left, keyboard.height());
            continue;
        }
        // Black keys don't stand right in the middle: the outer ones of a group lean outwards.
        int tone = (key + 8) % 12;
        double lean = tone == 1 || tone == 6 ? -0.09 : tone == 3 || tone == 10 ? 0.09 : 0;
        places[key] = QRectF(keyboard.x() + white * (whites + lean) - blackWidth / 2, keyboard.y(), blackWidth, blackHeight);
    }
    double size = std::min(bottom * 0.5, 30.);
    places[Pedal] = QRectF(w / 2 - size * 2.2, keyboard.bottom() + (bottom - size) / 2 + 1, size * 4.4, size);
}

int Window::keyAt(QPointF point) const
{
    for (bool black : {true, false})
        for (int key = 1; key <= 88; ++key)
            if (isBlack(key) == black && places[key].contains(point))
                return key;
    return places[Pedal].adjusted(-12, -8, 12, 8).contains(point) ? Pedal : 0;
}

// The nearer the front edge a key is struck, the longer the lever and the louder the tone.
int Window::forceAt(int key, QPointF point) const
{
    if (key == Pedal)
        return 400;
    auto &place = places[key];
    return 60 + int(std::lround(440 * std::clamp((point.y() - place.top()) / (place.height() * 0.94), 0., 1.)));
}

void Window::touch(int finger, QPointF point)
{
    int key = keyAt(point);
    auto known = fingers.find(finger);
    int before = known == fingers.end() ? 0 : known->second;
    if (key == before || (known != fingers.end() && (before == Pedal || key == Pedal)))
        return; // a finger slides over keys, not from or to the pedal
    if (before)
        piano.press(uint8_t(before), 0);
    if (key)
        piano.press(uint8_t(key), uint16_t(forceAt(key, point)));
    fingers[finger] = key;
}

void Window::lift(int finger)
{
    if (auto known = fingers.extract(finger); known && known.mapped())
        piano.press(uint8_t(known.mapped()), 0);
}

void Window::moved(uint8_t key, uint16_t force)
{
    lights[key].down = force != 0;
    if (force)
        lights[key].glow = 0.45 + 0.55 * std::min(force / 500., 1.);
    else if (!fading.isActive())
        fading.start(16, this);
    update();
}

void Window::timerEvent(QTimerEvent *event)
{
    if (event->timerId() != fading.timerId())
        return QRasterWindow::timerEvent(event);
    bool any = false;
    for (auto &light : lights)
        if (!light.down && light.glow > 0) {
            light.glow = std::max(0., light.glow - 0.07);
            any = true;
        }
    if (!any)
        fading.stop();
    update();
}

void Window::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        touch(Mouse, event->position());
}

void Window::mouseMoveEvent(QMouseEvent *event)
{
    if (fingers.contains(Mouse))
        touch(Mouse, event->position());
}

void Window::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        lift(Mouse);
}

void Window::touchEvent(QTouchEvent *event)
{
    for (auto &point : event->points()) {
        if (event->type() == QEvent::TouchCancel || point.state() == QEventPoint::Released)
            lift(point.id());
        else if (point.state() != QEventPoint::Stationary)
            touch(point.id(), point.position());
    }
    event->accept(); // else the fingers come again as a mouse
}

int Window::typedKey(int qtKey) const
{
    if (qtKey == Qt::Key_Space)
        return Pedal;
    for (auto &letter : Letters)
        if (letter.qtKey == qtKey)
            return FirstTyped + 12 * octave + letter.step;
    return 0;
}

QString Window::letterOn(int key) const
{
    for (auto &letter : Letters)
        if (letter.shown && FirstTyped + 12 * octave + letter.step == key)
            return QChar(letter.qtKey);
    return {};
}

void Window::keyPressEvent(QKeyEvent *event)
{
    if (event->isAutoRepeat() || typed.contains(event->nativeScanCode()))
        return;
    if (event->key() == Qt::Key_Left || event->key() == Qt::Key_Right) {
        octave = std::clamp(octave + (event->key() == Qt::Key_Left ? -1 : 1), -3, 2);
        update();
    }
    const int key = typed[event->nativeScanCode()] = typedKey(event->key());
    piano.press(uint8_t(key), TypedForce);
}

void Window::keyReleaseEvent(QKeyEvent *event)
{
    if (event->isAutoRepeat())
        return;
    if (auto held = typed.extract(event->nativeScanCode()))
        piano.press(uint8_t(held.mapped()), 0);
}

void Window::focusOutEvent(QFocusEvent *)
{
    for (auto &[code, key] : std::exchange(typed, {})) // their releases go elsewhere
        piano.press(uint8_t(key), 0);
}

void Window::resizeEvent(QResizeEvent *event)
{
    QRasterWindow::resizeEvent(event);
    layOut();
}

void Window::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    paint(painter);
}

QImage Window::picture() const
{
    QImage image(size() * devicePixelRatio(), QImage::Format_RGB32);
    image.setDevicePixelRatio(devicePixelRatio());
    QPainter painter(&image);
    paint(painter);
    return image;
}

void Window::paint(QPainter &painter) const
{
    painter.setRenderHint(QPainter::Antialiasing);
    paintCase(painter);
    painter.setClipRect(keyboard);
    for (int key = 1; key <= 88; ++key)
        if (!isBlack(key))
            paintWhite(painter, key);
    for (int key = 1; key <= 88; ++key)
        if (isBlack(key))
            paintBlack(painter, key);
    painter.setClipping(false);
    // The fallboard throws its shadow on the keys; a strip of felt lies between.
    QRectF shadow(keyboard.x(), keyboard.y(), keyboard.width(), std::min(16., keyboard.height() * 0.09));
    painter.fillRect(shadow, down(shadow, {{0, QColor(0, 0, 0, 130)}, {1, Qt::transparent}}));
    QRectF felt(keyboard.x(), keyboard.y() - 3, keyboard.width(), 5);
    painter.fillRect(felt, down(felt, {{0, QColor(0x8e, 0x1f, 0x2b)}, {1, QColor(0x5a, 0x10, 0x1a)}}));
    paintPedal(painter);
}

void Window::paintCase(QPainter &painter) const
{
    QRectF all(0, 0, width(), height());
    painter.fillRect(all,
                     down(all, {{0, QColor(0x2b, 0x22, 0x1d)}, {0.12, QColor(0x1c, 0x16, 0x13)}, {1, QColor(0x0f, 0x0c, 0x0a)}}));
    painter.fillRect(QRectF(0, 0, all.width(), 1), QColor(255, 255, 255, 40));
    painter.fillRect(keyboard.adjusted(-2, -3, 2, 2), QColor(0x07, 0x05, 0x04));

    double top = keyboard.y() - 3, side = keyboard.x() + 4;
    bool narrow = all.width() < 900;
    QRectF line(side, 0, all.width() - 2 * side, top);
    painter.setPen(Gold);
    auto brand = font(top * 0.4, QFont::Medium);
    brand.setLetterSpacing(QFont::AbsoluteSpacing, top * 0.1);
    painter.setFont(brand);
    painter.drawText(line, Qt::AlignLeft | Qt::AlignVCenter, QStringLiteral("琴房"));

    painter.setFont(font(narrow ? 13 : 15));
    painter.setPen(Dim);
    const QString status = painter.fontMetrics().elidedText(textOf(piano.status()), Qt::ElideRight, int(line.width() / 2) - 64);
    painter.drawText(line, Qt::AlignRight | Qt::AlignVCenter, address + u'\n' + status);

    auto mode = piano.mode();
    auto text = nameOfMode(mode);
    painter.setFont(font(narrow ? 14 : 16, QFont::Medium));
    double textWidth = painter.fontMetrics().horizontalAdvance(text), height = narrow ? 28 : 32;
    QRectF pill(0, 0, textWidth + height * 1.5, height);
    pill.moveCenter(line.center());
    painter.setPen(QPen(QColor(255, 255, 255, 28), 1));
    painter.setBrush(QColor(0, 0, 0, 90));
    painter.drawRoundedRect(pill, height / 2, height / 2);
    painter.setPen(Qt::NoPen);
    painter.setBrush(mode == PianoPeer::WorkMode::WaitConnect ? Dim
                     : mode == PianoPeer::WorkMode::Connected ? QColor(0x6f, 0xcf, 0x8e)
                                                              : Amber);
    painter.drawEllipse(QPointF(pill.left() + height * 0.5, pill.center().y()), 4, 4);
    painter.setPen(QColor(0xf3, 0xe9, 0xdb));
    painter.drawText(pill.adjusted(height * 0.8, 0, 0, 0), Qt::AlignLeft | Qt::AlignVCenter, text);

    QRectF foot(side, keyboard.bottom() + 2, all.width() - 2 * side, all.height() - keyboard.bottom() - 2);
    painter.setFont(font(narrow ? 12 : 13));
    painter.setPen(Dim);
    painter.drawText(foot, Qt::AlignLeft | Qt::AlignVCenter,
                     narrow ? QStringLiteral("越近键端越响") : QStringLiteral("鼠标、触摸或字母键弹奏，越近键端越响"));
    painter.drawText(foot, Qt::AlignRight | Qt::AlignVCenter, QStringLiteral("← → 换八度　空格踩踏板"));
}

void Window::paintWhite(QPainter &painter, int key) const
{
    auto &light = lights[key];
    QRectF place = places[key].adjusted(0.5, 0, -0.5, 0);
    double front = std::clamp(place.height() * 0.035, 4., 8.), lip = light.down ? 0 : front,
           radius = std::min(3.5, place.width() * 0.2);
    QPainterPath outline;
    outline.addRoundedRect(place.adjusted(0, -radius, 0, 0), radius, radius);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0xb9, 0xae, 0x9c)); // the front, seen while the key is up
    painter.drawPath(outline);
    QPainterPath face;
    face.addRoundedRect(place.adjusted(0, -radius, 0, -lip), radius, radius);
    painter.setBrush(
        light.down
            ? down(place, {{0, QColor(0xc9, 0xbf, 0xaf)}, {0.3, QColor(0xe6, 0xde, 0xd0)}, {1, QColor(0xee, 0xe7, 0xda)}})
            : down(place, {{0, QColor(0xec, 0xe6, 0xda)}, {0.5, QColor(0xfb, 0xf8, 0xf1)}, {1, QColor(0xff, 0xfd, 0xf8)}}));
    painter.drawPath(face);
    if (light.glow > 0) {
        auto strong = Amber, weak = Amber;
        strong.setAlphaF(float(0.95 * light.glow));
        weak.setAlphaF(float(0.35 * light.glow));
        painter.setBrush(down(place, {{0, weak}, {0.75, strong}, {1, strong}}));
        painter.drawPath(face);
    }

    double wide = std::round(keyboard.width() / 52);
    QRectF label(place.x() - 4, place.bottom() - front - wide * 1.2 + (light.down ? 2 : 0), place.width() + 8, wide);
    painter.setFont(font(std::min(13., wide * 0.62), QFont::Medium));
    painter.setPen(QColor(0x6d, 0x62, 0x55));
    painter.drawText(label, Qt::AlignCenter, letterOn(key));
    if ((key + 8) % 12 == 0 && wide >= 16) {
        painter.setFont(font(9.5));
        painter.setPen(QColor(0xa5, 0x99, 0x88));
        painter.drawText(label.translated(0, -wide * 0.75), Qt::AlignCenter, QStringLiteral("C%1").arg((key + 8) / 12));
    }
}

void Window::paintBlack(QPainter &painter, int key) const
{
    auto &light = lights[key];
    QRectF place = places[key];
    double radius = std::min(3., place.width() * 0.2), edge = std::max(1., place.width() * 0.12);
    double front = place.height() * (light.down ? 0.03 : 0.075);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0, 0, 0, light.down ? 40 : 75)); // shadow on the white keys
    painter.drawRoundedRect(place.adjusted(-0.5, 0, edge * (light.down ? 0.6 : 1.2), light.down ? 1 : 2.5), radius, radius);
    painter.setBrush(down(place, {{0, QColor(0x0b, 0x0a, 0x0a)}, {1, QColor(0x1a, 0x18, 0x18)}}));
    painter.drawRoundedRect(place.adjusted(0, -radius, 0, 0), radius, radius);
    QRectF face = place.adjusted(edge, -radius, -edge, -front);
    painter.setBrush(down(face, {{0, QColor(0x24, 0x21, 0x21)},
                                 {0.8, QColor(0x3a, 0x36, 0x36)},
                                 {0.97, QColor(0x55, 0x50, 0x4f)},
                                 {1, QColor(0x2c, 0x29, 0x29)}}));
    painter.drawRoundedRect(face, radius, radius);
    if (light.glow > 0) {
        auto strong = Amber, weak = Amber;
        strong.setAlphaF(float(light.glow));
        weak.setAlphaF(float(0.25 * light.glow));
        painter.setBrush(down(face, {{0, weak}, {0.8, strong}, {1, strong}}));
        painter.drawRoundedRect(face, radius, radius);
    }
    if (place.width() >= 11) {
        painter.setFont(font(std::min(11., place.width() * 0.8)));
        painter.setPen(light.glow > 0.5 ? QColor(0x2a, 0x1a, 0x05) : QColor(0xc9, 0xbf, 0xb2));
        painter.drawText(QRectF(place.x() - 4, place.bottom() - place.height() * 0.075 - 18, place.width() + 8, 16),
                         Qt::AlignCenter, letterOn(key));
    }
}

void Window::paintPedal(QPainter &painter) const
{
    auto &light = lights[Pedal];
    QRectF place = places[Pedal];
    double radius = place.height() / 2;
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(0, 0, 0, 150));
    painter.drawRoundedRect(place.translated(0, 3), radius, radius);
    if (light.down)
        place.translate(0, 2);
    painter.setBrush(
        light.down
            ? down(place, {{0, QColor(0xa8, 0x7f, 0x3c)}, {1, QColor(0xe0, 0xa6, 0x4a)}})
            : down(place, {{0, QColor(0xf0, 0xd8, 0xa4)}, {0.45, QColor(0xcf, 0xa8, 0x62)}, {1, QColor(0x9a, 0x74, 0x36)}}));
    painter.drawRoundedRect(place, radius, radius);
    painter.setFont(font(place.height() * 0.5, QFont::Medium));
    painter.setPen(QColor(0x3a, 0x28, 0x0e));
    painter.drawText(place, Qt::AlignCenter, QStringLiteral("延音踏板"));
}

}
