#include "Performances.h"

#include "Songs.h"

namespace music {

Piece Performance::piece() const
{
    Piece piece = pieceTitled(QString::fromUtf8(song)).value();
    piece.tempo = piece.tempo * tempoPercent / 100;
    return piece;
}

int Performance::lengthMs() const
{
    int end = 0;
    for (const Stroke &stroke : strokes())
        end = std::max(end, stroke.time + stroke.length);
    return end;
}

}
