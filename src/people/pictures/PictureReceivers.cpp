#include "people/pictures/PictureReceivers.h"

#include "media/pictures/PictureLists.h"
#include "people/SetAlls.h"
#include "social/game6manger.h"
#include "teaching/teachers/PersonalAuthentication.h"
#include "works/editor/game5.h"

void PictureReceivers::handOver(const QList<QK::WebAPI::Client::UploadFile> &chosen)
{
    SetAlls::myDic->clear();
    SetAlls::myDicBG->clear();
    PersonalAuthentication::PostermyDic->clear();

    const auto &first = chosen.first();
    switch (*PictureLists::ClickSum) {
    case PictureLists::Album:
        SetAlls::albumChoice->clear();
        for (const auto &picture : chosen)
            SetAlls::albumChoice->append(picture.Path);
        SetAlls::AlbumImageUpdate = true;
        break;
    case PictureLists::Avatar:
        SetAlls::myDic->insert(first.Id, first.Path);
        SetAlls::DetailImageUpdate = true;
        break;
    case PictureLists::Certificates:
        for (const auto &picture : chosen)
            PersonalAuthentication::PostermyDic->append({picture.Id, picture.Path});
        PersonalAuthentication::isUpdatePoster = true;
        break;
    case PictureLists::Poster: game5::updatePoster_event(first.Path); break;
    case PictureLists::GroupHead:
        game6manger::Game6ChangeGroupHead = first.Path;
        game6manger::ChangeGroupHeadUpdate = true;
        break;
    case PictureLists::Cover:
        SetAlls::myDicBG->insert(first.Id, first.Path);
        SetAlls::BGImageUpdate = true;
        break;
    }
}
