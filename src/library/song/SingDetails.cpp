#include "library/song/SingDetails.h"

void SingDetails::open(const Music &music, const Opening &opening)
{
    Detail();
    Musics = music;
    SingMusicName = opening.title.isNull() ? music.Title : opening.title;
    SingMids = opening.mid;
    SecretCodes = music.SecretCode;
}

void SingDetails::Detail()
{
    Musics.take();
    SingMusicName.take();
    Opath.take();
    SingID.take();
    SingMids.take();
    SecretCodes.take();
    Path.take();
}
