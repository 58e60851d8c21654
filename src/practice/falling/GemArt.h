#pragma once
#include <QImage>

/// The drawings of the falling-notes game. Sizes are pixels; a material is that of a Diamond.
namespace GemArt {

QColor colourOf(int material);
/// The light that a diamond sheds on its key.
QColor keyLight(int material, bool isHeld);

/// The margin that a diamond's picture keeps on every side for its glow.
int glowAround(int width);
/// A cut stone in its glow. `turn` goes from -1 (dull: it passes unplayed) over 0 to 1 (white hot: it has been hit).
QImage diamond(int width, int length, int material, double turn);
/// A four-pointed star; `age` goes from 0 to 1.
QImage spark(int size, int material, double age);
/// An arc of bright smoke over the middle of the picture; `age` goes from 0 to 1.
QImage puff(int width, int material, double age);

}
