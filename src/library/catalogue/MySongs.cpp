#include "library/catalogue/MySongs.h"

#include "engine/Pages.h"

static const PageEntry mySongsPage{"wodeyuequChild", "Library/MySongsPage", Pages::InTab};

void MySongs::Awake() { m_songs.Init(); }
