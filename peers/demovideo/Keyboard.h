/*
 * Chooses a range of keys wide enough for the strokes, spreads it over the film's width and paints
 * it. The map from keysFor() settles which keys exist and where, and drawKeys() paints just those.
 */
#pragma once
// The keyboard along the lower edge of a film.
#include "peers/demovideo/Film.h"

#include <QPainter>

#include <map>

namespace film {

constexpr int KeysTop = 410;
using Keys = std::map<int, QRectF>;

/// The places of the keys that the strokes use, and of middle C and all between.
inline Keys keysFor(const std::vector<music::Stroke> &strokes)
{
    int low = 40, high = 40;
    for (const music::Stroke &stroke : strokes)
        if (stroke.key != Pedal) {
            // Two half steps of room on either side.
            low = std::min(low, stroke.key - 2);
            high = std::max(high, stroke.key + 2);
        }
    // A black key at either edge takes in its white neighbour, within 1 to 88. The inner max keeps
    // isBlack() from a key below 1.
    low = std::max(low - isBlack(std::max(low, 1)), 1);
    high = std::min(high + isBlack(high), 88);
    int whites = 0;
    for (int key = low; key <= high; ++key)
        whites += !isBlack(key);
    const double width = double(Width) / whites, height = Height - KeysTop;
    Keys keys;
    double x = 0;
    for (int key = low; key <= high; ++key) {
        keys[key] =
            isBlack(key) ? QRectF(x - 0.3 * width, KeysTop, 0.6 * width, 0.62 * height) : QRectF(x, KeysTop, width, height);
        // Only white keys move x on.
        x += isBlack(key) ? 0 : width;
    }
    return keys;
}

inline void drawKeys(QPainter &painter, const Keys &keys, const std::map<int, QColor> &down)
{
    painter.setPen(QColor("#26211d"));
    // White first, since black keys overlap them.
    for (bool black : {false, true})
        for (const auto &[key, place] : keys)
            if (isBlack(key) == black) {
                painter.setBrush(down.contains(key) ? down.at(key) : QColor(black ? "#1c1815" : "#fffaf0"));
                painter.drawRect(place);
            }
}

}
