#include "media/gallery/FilePicker.h"

#include "engine/Pages.h"
#include "media/gallery/PictureFile.h"
#include "shell/EditorPages.h"

#include <QDir>
#include <QStandardPaths>

static constexpr const char *PickerPage = "FilePicker";
static const PageEntry filePickerPage{PickerPage, "Media/FilePickerPage"};

static bool liesIn(const QString &path, const QString &folder) { return (path + '/').startsWith(folder + '/'); }

FilePicker::Request FilePicker::pictures(Choice choice)
{
    return {.title = "选择图片",
            .emptyText = "这个文件夹里没有图片",
            .patterns = FolderListing::picturePatterns(),
            .choice = choice,
            .wantsPicture = true};
}

FilePicker::Request FilePicker::videos(Choice choice)
{
    return {
        .title = "选择视频", .emptyText = "这个文件夹里没有视频", .patterns = FolderListing::videoPatterns(), .choice = choice};
}

void FilePicker::open(Request request, QObject *owner, Answer answer)
{
    s_nextCall = Call{std::move(request), owner, std::move(answer)};
    Pages::get().open(PickerPage);
}

QString FilePicker::galleryFolder()
{
    return picturesFolder.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::PicturesLocation) : picturesFolder;
}

QList<FilePicker::Place> FilePicker::existingPlaces()
{
    const QString home = QDir::homePath();
    QList<Place> places{{"图片", galleryFolder()},
                        {"桌面", QStandardPaths::writableLocation(QStandardPaths::DesktopLocation)},
                        {"下载", QStandardPaths::writableLocation(QStandardPaths::DownloadLocation)}};
    places.removeIf([&](const Place &place) { return place.path == home || !QFileInfo(place.path).isDir(); });
    return places << Place{"主目录", home};
}

void FilePicker::Awake()
{
    m_call = std::exchange(s_nextCall, {}).value_or(Call{pictures(), {}, {}});
    m_places = existingPlaces();
    emit requestChanged();
    for (const QString &start : {m_call.request.folder, *s_lastFolder})
        if (QFileInfo(start).isDir())
            return enter(start);
    goToPlace(0);
}

// The page may end in many ways: an answer, the back key, another picker, the end of its scene.
void FilePicker::onDestroy()
{
    if (m_call.owner && m_call.answer)
        QMetaObject::invokeMethod(
            m_call.owner, [answer = std::move(m_call.answer), paths = m_answer] { guarded("picker", [&] { answer(paths); }); },
            Qt::QueuedConnection);
}

void FilePicker::enter(const QString &folder)
{
    m_folder = QDir::cleanPath(QDir(folder).absolutePath());
    m_entries.set({});
    emit folderChanged();
    m_load.start(
        {.cached = {},
         .fetch = [folder = m_folder, patterns = m_call.request.patterns] { return FolderListing::read(folder, patterns); },
         .store = {},
         .show = [this](const auto &entries) { m_entries.set(entries); },
         .isEmpty = {},
         .needsNetwork = false});
}

bool FilePicker::canGoUp() const { return !m_folder.isEmpty() && !QDir(m_folder).isRoot(); }

void FilePicker::goUp() { enter(QFileInfo(m_folder).path()); }

QStringList FilePicker::places() const
{
    QStringList names;
    for (const Place &place : m_places)
        names += place.name;
    return names;
}

// The home folder holds the others, and comes last.
int FilePicker::place() const
{
    const auto found = std::ranges::find_if(m_places, [this](const Place &place) { return liesIn(m_folder, place.path); });
    return found == m_places.end() ? -1 : int(found - m_places.begin());
}

void FilePicker::tapFile(const QString &path)
{
    if (m_chosen.removeOne(path))
        return emit chosenChanged();
    auto isUsable = [path, wantsPicture = m_call.request.wantsPicture] {
        return wantsPicture ? PictureFile::isPicture(path) : QFileInfo(path).isReadable();
    };
    runTask("check " + path, 10, isUsable, [this, path](auto usable) {
        if (usable && *usable)
            take(path);
        else
            EditorPages::OnProtmptPageShow(m_call.request.wantsPicture ? PictureFile::Unreadable : "无法读取这个文件");
    });
}

void FilePicker::take(const QString &path)
{
    if (choice() != SeveralFiles)
        return finish({path});
    m_chosen += path;
    emit chosenChanged();
}

void FilePicker::confirm() { finish(choice() == OneFolder ? QStringList{m_folder} : m_chosen); }

void FilePicker::finish(const QStringList &paths)
{
    m_answer = paths;
    s_lastFolder = m_folder;
    Pages::get().close(PickerPage);
}
