#include "library/catalogue/MySongs.h"

#include "engine/Pages.h"

static const PageEntry mySongsPage{MySongs::PageName, "Library/MySongsPage", Pages::InTab};

void MySongs::Awake() { m_songs.Init(); }
