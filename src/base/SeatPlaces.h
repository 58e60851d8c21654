#pragma once
#include <algorithm>

namespace base {

struct Place {
    int x, y, width, height;
};

/// Where the windows of a seat stand on a display that several seats share: no piano lies under an app.
struct SeatPlaces {
    Place upright, lying; ///< the app, as its phone is held
    Place piano;
};

/// Those of seat `column` of `columns`. The piano stands beside its app where there is room, so that a laptop shows the
/// app as high as it can, else under it.
inline SeatPlaces seatPlaces(int width, int height, int column, int columns)
{
    constexpr int TitleBar = 40, LeastPianoWidth = 560;
    constexpr double PhoneShape = 0.4625, TabletShape = 0.625; // width by height
    const int appHeight = height - TitleBar, before = column - 1;
    const int pianoHeight = std::max(height / 4, 230), above = height - pianoHeight - 2 * TitleBar;
    const auto under = [&](int x, int pianoWidth) { return Place{x, height - pianoHeight, pianoWidth, pianoHeight}; };
    if (columns == 1) {
        const int app = int(appHeight * TabletShape);
        if (width - app >= LeastPianoWidth)
            return {{0, TitleBar, app, appHeight}, {0, TitleBar, width, above}, under(app, width - app)};
    }
    const int phone = int(appHeight * PhoneShape), rest = width - columns * phone;
    if (columns > 1 && rest >= LeastPianoWidth) { // the pianos in a column of their own
        const int slot = height / columns, top = before * slot + TitleBar, high = std::min(slot - TitleBar, rest * 2 / 5);
        return {{before * phone, TitleBar, phone, appHeight},
                {0, top, columns * phone, slot - TitleBar},
                {columns * phone, top, rest, high}};
    }
    const int share = width / columns;
    const Place app{before * share, TitleBar, share, above};
    return {app, app, under(before * share, share)};
}

}
