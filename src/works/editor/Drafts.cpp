#include "works/editor/Drafts.h"

#include "base/Debugger.h"
#include "base/Files.h"
#include "piano/PlayFile.h"
#include "webapi/AESHelper.h"
#include "webapi/FlieTool.h"
#include "webapi/WorkKeys.h"
#include "webapi/ZipHelper.h"

#include <QDirIterator>

using QK::Helper::AESHelper;
using QK::Helper::ZipHelper;
using QK::Piano::Communication::Models::PlayFile;

namespace {

constexpr int DraftKeySlot = 50;

QByteArray seal(const QByteArray &bytes, int slot) { return AESHelper::Encrypt(ZipHelper::GZipCompress(bytes), slot); }

std::optional<QByteArray> unseal(const QByteArray &bytes, int slot, qint64 maxBytes = ZipHelper::MaxUnpacked)
{
    try {
        return ZipHelper::GZipDeCompress(AESHelper::Decrypt(bytes, slot), maxBytes);
    } catch (const std::exception &) {
        return std::nullopt;
    }
}

QList<Drafts::Work> readDraftFile(const QString &path, const QString &userFolder)
{
    using Works = QList<Drafts::Work>;
    const auto bytes = base::readFile(path.toStdString());
    if (!bytes)
        return {};
    const auto json = unseal(QByteArray::fromStdString(*bytes), DraftKeySlot);
    const auto stored = json ? QK::WebAPI::Client::fromJsonText<std::optional<Works>>(*json) : std::nullopt;
    if (!stored)
        throw std::runtime_error(QFileInfo(path).fileName().toStdString() + " is not a draft");
    Works works = stored->value_or(Works());
    for (Drafts::Work &work : works)
        work.VideoUrl = ToolBox::FlieTool::PresentPath(work.VideoUrl, userFolder);
    return works;
}

}

QList<Drafts::Work> Drafts::list() const
{
    QList<Work> works;
    for (QDirIterator files(folder(), {"*.txt"}, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        const QFileInfo file = files.nextFileInfo();
        if (file.fileName() == "CreativeCenterList.txt") // the cache of the published works
            continue;
        try {
            works += readDraftFile(file.filePath(), m_userFolder);
        } catch (const std::exception &error) {
            Debugger::Log(std::string("draft skipped: ") + error.what());
        }
    }
    std::ranges::sort(works, std::greater(), [](const Work &work) { return std::pair(work.CreateTime, work.Id); });
    return works;
}

std::optional<Drafts::Work> Drafts::read(qint64 id) const
{
    const QList<Work> works = readDraftFile(pathOf(id), m_userFolder);
    const auto found = std::ranges::find(works, id, &Work::Id);
    return found == works.end() ? std::nullopt : std::optional(*found);
}

void Drafts::write(const Work &work) const
{
    if (m_userFolder.isEmpty())
        throw std::runtime_error("nobody is signed in");
    const QByteArray bytes = seal(QK::WebAPI::Client::toJsonText(QList<Work>{work}), DraftKeySlot);
    base::writeFile(pathOf(work.Id).toStdString(), {bytes.constData(), size_t(bytes.size())});
}

void Drafts::remove(const Work &work) const
{
    std::error_code error; // one of the file system's own would bring the user's telephone number into the log
    if (std::filesystem::remove(pathOf(work.Id).toStdString(), error); error)
        throw std::system_error(error, "can't delete a draft");
    // A record may name any path; only a recording in the user's own folder is ours to delete. A rescued draft shares it with
    // the one that it was made from.
    if (!m_userFolder.isEmpty() && QDir::cleanPath(work.VideoUrl).startsWith(QDir::cleanPath(m_userFolder) + '/')
        && std::ranges::none_of(list(), [&](const Work &other) { return other.VideoUrl == work.VideoUrl; }))
        QFile::remove(work.VideoUrl);
}

qint64 Drafts::freeId(const QDateTime &now) const
{
    const QDate day = now.date();
    const QTime time = now.time();
    QString digits;
    for (int part : {day.year(), day.month(), day.day(), time.hour(), time.minute(), time.second()})
        digits += QString::number(part);
    qint64 id = digits.toLongLong();
    while (QFile::exists(pathOf(id)))
        ++id;
    return id;
}

std::optional<Drafts::Keys> Drafts::keysOf(const Work &work)
{
    const auto bytes = unseal(work.PlayData_B, work.SecretCode, QK::WebAPI::Client::MostKeyBytes);
    if (!bytes)
        return std::nullopt;
    try {
        return PlayFile::GetPlayKeys({reinterpret_cast<const uint8_t *>(bytes->constData()), size_t(bytes->size())}, 0);
    } catch (const std::exception &) { // a key that no piano has
        return std::nullopt;
    }
}

void Drafts::setKeys(Work &work, const Keys &keys)
{
    const auto bytes = PlayFile::GetPlayDatas(keys);
    work.PlayData_B = seal(QByteArray(reinterpret_cast<const char *>(bytes.data()), qsizetype(bytes.size())), work.SecretCode);
}
