#include "social/viewers/BigImageShow.h"

#include "engine/Pages.h"
#include "engine/widgets/Pictures.h"
#include "imaging/PictureReader.h"
#include "social/bubbles/ChatFiles.h"
#include "webapi/HttpApi.h"

#include <QFile>

using QK::WebAPI::Client::HttpApi;

static const PageEntry bigImagePage{BigImageShow::PageName, "Social/BigImagePage"};

void BigImageShow::ImageOnclick(const im::Element &picture, const QString &preview)
{
    Pages::get().open(PageName, {{"url", picture.url}, {"localPath", picture.localPath}, {"preview", preview}});
}

void BigImageShow::imageBigClick() { Pages::get().close(PageName); }

std::optional<BigImageShow::File> BigImageShow::measured(const QString &path)
{
    PictureReader reader(path, PictureReader::Strangers);
    const QSize size = reader.size();
    if (reader.read({8, 8}).isNull()) // only to learn whether it can be decoded
        return {};
    return File{Pictures::addressOfFile(path), size};
}

void BigImageShow::Awake()
{
    auto fetch = [url = m_url, localPath = m_localPath] {
        const QString path = QFile::exists(localPath) ? localPath : ChatFiles::fetch(url);
        const auto file = path.isEmpty() ? std::nullopt : measured(path);
        if (!file)
            ChatFiles::forget(url);
        return file;
    };
    auto show = [this](const File &file) {
        m_file = file;
        emit pictureChanged();
    };
    m_load.start({.fetch = fetch, .show = show, .patienceSeconds = HttpApi::LongestDownloadSeconds, .needsNetwork = false});
}
