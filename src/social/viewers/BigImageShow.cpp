#include "social/viewers/BigImageShow.h"

#include "engine/Pages.h"
#include "engine/widgets/Pictures.h"
#include "social/bubbles/ChatFiles.h"

#include <QFile>
#include <QImageReader>

static const PageEntry bigImagePage{BigImageShow::PageName, "Social/BigImagePage"};

void BigImageShow::ImageOnclick(const im::Element &picture, const QString &preview)
{
    Pages::get().open(PageName, {{"url", picture.url}, {"localPath", picture.localPath}, {"preview", preview}});
}

void BigImageShow::imageBigClick() { Pages::get().close(PageName); }

std::optional<BigImageShow::File> BigImageShow::measured(const QString &path)
{
    QImageReader reader(path);
    reader.setDecideFormatFromContent(true);
    reader.setAutoTransform(true);
    const QSize stored = reader.size();
    const bool turned = reader.transformation() & QImageIOHandler::TransformationRotate90;
    reader.setScaledSize({8, 8}); // only to learn whether it can be decoded
    if (stored.isEmpty() || reader.read().isNull())
        return {};
    return File{Pictures::addressOfFile(path), turned ? stored.transposed() : stored};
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
    m_load.start({.fetch = fetch, .show = show, .patienceSeconds = 120, .needsNetwork = false});
}
