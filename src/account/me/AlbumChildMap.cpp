#include "account/me/AlbumChildMap.h"

#include "account/SetAlls.h"
#include "engine/Pages.h"
#include "media/pictures/PictureSelect.h"

static const PageEntry albumPage{AlbumChildMap::PageName, "Account/AlbumPage"};

void AlbumChildMap::OnAddClick() { PictureSelect::open(PictureLists::Album); }

void AlbumChildMap::clear()
{
    SetAlls::albumChoice->clear();
    SetAlls::AlbumImageUpdate = true;
}
