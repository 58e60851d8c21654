/*
 * Turns sound into a spectrum and draws it as bars and a line. setSamples() computes the line's
 * heights at once; followLine() runs on the frame clock and lets the bars jump up to them or sink;
 * paint() reads both arrays and changes neither.
 */
#include "engine/effects/AudioVisualization.h"

#include "engine/FrameClock.h"

#include <QPainter>

#include <complex>
#include <numbers>

AudioVisualization::AudioVisualization(QQuickItem *parent) : PaintedItem(parent)
{
    connect(&FrameClock::get(), &FrameClock::frame, this, &AudioVisualization::followLine);
    connect(this, &AudioVisualization::colorsChanged, this, [this] { update(); });
}

void AudioVisualization::setSamples(const QList<qreal> &sound)
{
    constexpr double turn = 2 * std::numbers::pi / Window;
    std::array<double, Window> windowed; // Blackman-Harris
    // The window fades the sound out at both ends, so a steady tone stays within a few
    // neighbouring bins. A shorter list yields 0 for the negative indices, which puts silence in
    // front of it.
    for (int n = 0; n < Window; ++n)
        windowed[n] =
            sound.value(sound.size() - Window + n)
            * (0.35875 - 0.48829 * std::cos(turn * n) + 0.14128 * std::cos(2 * turn * n) - 0.01168 * std::cos(3 * turn * n));

    for (int bin = 0; bin < Bins; ++bin) {
        // Horner's scheme: one rotation per bin instead of a sine and cosine per sample. It shifts
        // the phase, but only the magnitude is used.
        const auto rotation = std::polar(1.0, -turn * bin);
        std::complex<double> sum;
        for (double sample : windowed)
            sum = sum * rotation + sample;
        // High notes carry little energy, so they are drawn larger.
        m_line[bin] = float(std::min(100.0, (bin * bin * 0.5 + 50) * std::abs(sum) / Bins));
    }
    update();
}

void AudioVisualization::followLine()
{
    // Once bars and line agree, no more repaints are asked for. A bar needs 200 frames from 100
    // down to 0.
    if (!isVisible() || m_bars == m_line)
        return;
    for (int bin = 0; bin < Bins; ++bin)
        m_bars[bin] = std::max(m_line[bin], m_bars[bin] - 0.5f);
    update();
}

void AudioVisualization::paint(QPainter *painter)
{
    // At a width of 1280 a step is 10, a bar 7 wide and the stroke 5. `unit` leaves out the
    // stroke, so the line stays inside at full height.
    const qreal step = width() / Bins, stroke = step / 2, unit = (height() - stroke) / 100;
    QPolygonF line;
    for (int bin = 0; bin < Bins; ++bin) {
        painter->fillRect(QRectF(bin * step, height(), 0.7 * step, -m_bars[bin] * unit).normalized(), m_barColor);
        line += QPointF((bin + 0.35) * step, height() - stroke / 2 - std::max(0.0f, m_line[bin] - 1) * unit);
    }
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(QPen(m_lineColor, stroke));
    painter->drawPolyline(line);
}
