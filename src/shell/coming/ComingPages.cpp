// Pages that something leads to already and that aren't built yet. Each goes when its own folder registers the name.
#include "engine/Pages.h"

static const PageEntry comingPages[] = {
    {"PerSonCen", "Shell/ComingPersonCentre", Pages::InTab},
};
