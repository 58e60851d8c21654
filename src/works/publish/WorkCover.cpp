#include "works/publish/WorkCover.h"

#include "engine/Device.h"
#include "media/pictures/PictureUpload.h"

WorkCover::WorkCover(QImage picture) : m_picture(std::move(picture))
{
    if (Device::get().reach() != Device::None)
        upload();
}

void WorkCover::whenUploaded(Done done)
{
    if (!PictureBase64.isEmpty())
        return done(PictureBase64);
    m_waiting = std::move(done);
    m_mayRepeat = m_uploading;
    if (!m_uploading)
        upload();
}

void WorkCover::upload()
{
    m_uploading = true;
    PictureUpload::start(this, m_picture, [this](const PictureUpload::Result &uploaded) {
        m_uploading = false;
        if (uploaded.value)
            PictureBase64 = uploaded.value->Path;
        if (PictureBase64.isEmpty() && std::exchange(m_mayRepeat, false))
            return upload();
        if (const Done done = std::exchange(m_waiting, {})) // it may let go of this cover: nothing comes after it
            done(PictureBase64.isEmpty() ? Fetched<QString>::failed(uploaded.failure) : PictureBase64);
    });
}
