#include "webapi/ZipHelper.h"

#include "base/Cancel.h"
#include "base/Debugger.h"
#include "base/Pool.h"

#include <QDir>
#include <QFileInfo>
#include <QSaveFile>
#include <QtEndian>

#include <zip.h>
#include <zlib.h>

#include <algorithm>
#include <memory>
#include <stdexcept>
#include <utility>

namespace QK::Helper {

namespace {

constexpr int Zlib = 15;            // window bits of zlib's own form
constexpr int GZip = 15 + 16;       // and of gzip
constexpr qsizetype Step = 1 << 30; // zlib counts in 32 bits

[[noreturn]] void fail(const QString &what) { throw std::runtime_error(what.toStdString()); }

struct Discard {
    void operator()(zip_t *archive) const { zip_discard(archive); }
};
using Archive = std::unique_ptr<zip_t, Discard>;

Bytef *bytesOf(const QByteArray &data) { return reinterpret_cast<Bytef *>(const_cast<char *>(data.constData())); }

void add(zip_t *archive, const QFileInfo &item, const QString &parent, const QByteArray &password, int level = 6)
{
    QByteArray name = (parent + item.fileName()).toUtf8();
    if (item.isDir()) {
        if (zip_dir_add(archive, name, ZIP_FL_ENC_UTF_8) < 0)
            fail(QString::fromUtf8(zip_strerror(archive)));
        constexpr auto Listed = QDir::NoDotAndDotDot | QDir::Hidden | QDir::NoSymLinks;
        QDir folder(item.filePath());
        for (auto kind : {QDir::Files, QDir::Dirs})
            for (const QFileInfo &inner : folder.entryInfoList(kind | Listed, QDir::Name))
                add(archive, inner, parent + item.fileName() + u'/', password);
        return;
    }
    zip_source_t *source = zip_source_file(archive, item.filePath().toUtf8(), 0, -1);
    zip_int64_t index = source ? zip_file_add(archive, name, source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0) {
        if (source)
            zip_source_free(source);
        fail(QString::fromUtf8(zip_strerror(archive)));
    }
    zip_set_file_compression(archive, zip_uint64_t(index), level ? ZIP_CM_DEFLATE : ZIP_CM_STORE, zip_uint32_t(level));
    if (!password.isEmpty() && zip_file_set_encryption(archive, zip_uint64_t(index), ZIP_EM_TRAD_PKWARE, password) != 0)
        fail(QString::fromUtf8(zip_strerror(archive)));
}

void pack(const QStringList &items, const QString &to, const QString &password, const base::CancelToken &token, int level = 6)
{
    if (items.isEmpty() || to.isEmpty())
        throw std::invalid_argument("地址不能为空");
    int error = 0;
    Archive archive(zip_open(to.toUtf8(), ZIP_CREATE | ZIP_TRUNCATE, &error));
    if (!archive)
        throw std::runtime_error("压缩失败");
    for (const QString &path : items) {
        QFileInfo item(QDir::cleanPath(path));
        if (!item.isDir() && !item.isFile())
            throw std::invalid_argument("压缩失败");
        add(archive.get(), item, {}, password.toUtf8(), level);
    }
    zip_register_cancel_callback_with_state(
        archive.get(), [](zip_t *, void *token) { return int(static_cast<const base::CancelToken *>(token)->cancelled()); },
        nullptr, const_cast<base::CancelToken *>(&token));
    // The library writes beside and renames.
    if (zip_close(archive.get()) != 0)
        fail(QString::fromUtf8(zip_strerror(archive.get())));
    archive.release();
}

Archive openArchive(const QString &path)
{
    int error = 0;
    Archive archive(zip_open(path.toUtf8(), ZIP_RDONLY, &error));
    if (!archive)
        throw std::runtime_error("no archive, or a damaged one");
    return archive;
}

void unpack(Archive archive, const QString &outputPath, const QString &password, const base::CancelToken &token,
            qint64 maxBytes = ZipHelper::MaxArchive)
{
    if (!password.isEmpty())
        zip_set_default_password(archive.get(), password.toUtf8());
    zip_int64_t entries = zip_get_num_entries(archive.get(), 0);
    if (entries > ZipHelper::MaxEntries)
        throw std::runtime_error("the archive holds too many files");
    const QString root = QDir::cleanPath(QFileInfo(outputPath).absoluteFilePath());
    if (!QDir().mkpath(root))
        fail(QStringLiteral("can't make the folder for the archive"));
    qint64 left = maxBytes;
    QByteArray block(1 << 16, Qt::Uninitialized);
    for (zip_int64_t i = 0; i < entries; ++i) {
        const QString name = QString::fromUtf8(zip_get_name(archive.get(), zip_uint64_t(i), 0));
        const QString target = QDir::cleanPath(root + u'/' + name);
        if (name.isEmpty() || !target.startsWith(root + u'/'))
            continue;
        if (name.endsWith(u'/')) {
            if (!QDir().mkpath(target))
                fail(QStringLiteral("[ZipUtility.UnzipFile]: no folder ") + name);
            continue;
        }
        std::unique_ptr<zip_file_t, decltype(&zip_fclose)> entry(zip_fopen_index(archive.get(), zip_uint64_t(i), 0), &zip_fclose);
        QSaveFile file(target);
        if (!entry || !QDir().mkpath(QFileInfo(target).path()) || !file.open(QIODevice::WriteOnly))
            fail(QStringLiteral("[ZipUtility.UnzipFile]: ")
                 + (entry ? file.errorString() : QString::fromUtf8(zip_strerror(archive.get()))));
        zip_int64_t n = 0;
        while ((n = zip_fread(entry.get(), block.data(), zip_uint64_t(block.size()))) > 0) {
            if ((left -= n) < 0)
                throw std::runtime_error("the archive is too large");
            if (token.cancelled())
                throw std::runtime_error("cancelled");
            if (file.write(block.constData(), n) != n)
                break;
        }
        if (n != 0 || !file.commit())
            fail(QStringLiteral("[ZipUtility.UnzipFile]: ") + (n < 0 ? QStringLiteral("damaged: ") + name : file.errorString()));
    }
}

template <class Work> std::future<void> onPool(Work work)
{
    auto outcome = std::make_shared<std::promise<void>>();
    auto future = outcome->get_future();
    base::runTask([outcome, work = std::move(work), token = base::CancelToken::current()] {
        try {
            work(token);
            outcome->set_value();
        } catch (const std::exception &e) {
            Debugger::LogError(std::string("ZipHelper: ") + e.what()); // the future may be gone
            outcome->set_exception(std::current_exception());
        }
    });
    return future;
}

QByteArray deflated(const QByteArray &data, int form, int level)
{
    z_stream stream{};
    if (deflateInit2(&stream, level, Z_DEFLATED, form, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
    std::unique_ptr<z_stream, decltype(&deflateEnd)> end(&stream, &deflateEnd);
    QByteArray out(qsizetype(deflateBound(&stream, uLong(data.size()))), Qt::Uninitialized);
    qsizetype read = 0, written = 0;
    for (int state = Z_OK; state != Z_STREAM_END;) {
        qsizetype in = std::min(Step, data.size() - read), room = std::min(Step, out.size() - written);
        stream.next_in = bytesOf(data) + read;
        stream.avail_in = uInt(in);
        stream.next_out = bytesOf(out) + written;
        stream.avail_out = uInt(room);
        state = deflate(&stream, read + in == data.size() ? Z_FINISH : Z_NO_FLUSH);
        read += in - stream.avail_in;
        written += room - stream.avail_out;
        if (state != Z_OK && state != Z_STREAM_END)
            throw std::runtime_error("zlib failed");
    }
    out.truncate(written);
    return out;
}

std::optional<QByteArray> inflated(const QByteArray &data, int form, qint64 maxBytes)
{
    z_stream stream{};
    if (inflateInit2(&stream, form) != Z_OK)
        throw std::bad_alloc();
    std::unique_ptr<z_stream, decltype(&inflateEnd)> end(&stream, &inflateEnd);
    // The last four bytes of gzip tell the unpacked length; one byte more lets the stream end within the first room.
    // Deflate gains at most 1032 to 1, so a made-up length can't ask for much.
    qint64 told = data.size() < 18 || form != GZip ? 0 : qFromLittleEndian<quint32>(data.constData() + data.size() - 4);
    QByteArray out(qsizetype(std::min({told, qint64(data.size()) * 1032, maxBytes}) + 1), Qt::Uninitialized);
    qsizetype read = 0, written = 0;
    for (;;) {
        if (written > maxBytes)
            return std::nullopt;
        if (written == out.size())
            out.resize(std::min<qsizetype>(written * 2, maxBytes + 1));
        qsizetype in = std::min(Step, data.size() - read), room = out.size() - written;
        stream.next_in = bytesOf(data) + read;
        stream.avail_in = uInt(in);
        stream.next_out = bytesOf(out) + written;
        stream.avail_out = uInt(room);
        int state = inflate(&stream, Z_NO_FLUSH);
        read += in - stream.avail_in;
        written += room - stream.avail_out;
        if (state == Z_STREAM_END) {
            // A gzip file may be several streams one after the other.
            if (form == GZip && read < data.size() && data.at(read) == '\x1f') {
                inflateReset(&stream);
                continue;
            }
            if (written > maxBytes)
                return std::nullopt;
            out.truncate(written);
            return out;
        }
        if (state != Z_OK) // among them Z_BUF_ERROR: the stream is cut off
            return std::nullopt;
    }
}

}

QByteArray ZipHelper::GZipCompress(const QByteArray &data) { return deflated(data, GZip, Z_DEFAULT_COMPRESSION); }
std::optional<QByteArray> ZipHelper::GZipDeCompress(const QByteArray &data, qint64 maxBytes)
{
    return inflated(data, GZip, maxBytes);
}

QByteArray ZipHelper::GZipCompress(QByteArray &data, bool isClearData)
{
    QByteArray packed = GZipCompress(data);
    if (isClearData)
        data.fill(0);
    return packed;
}

std::optional<QByteArray> ZipHelper::GZipDeCompress(QByteArray &data, bool isClearData)
{
    auto plain = GZipDeCompress(std::as_const(data));
    if (isClearData)
        data.fill(0);
    return plain;
}

std::future<void> ZipHelper::Zip(const QStringList &fileOrDirectoryArray, const QString &outputPathName, const QString &password)
{
    return onPool([=](const base::CancelToken &token) { pack(fileOrDirectoryArray, outputPathName, password, token); });
}

std::future<void> ZipHelper::UnzipFile(const QString &filePathName, const QString &outputPath, const QString &password)
{
    return onPool([=](const base::CancelToken &token) {
        if (filePathName.isEmpty() || outputPath.isEmpty())
            throw std::invalid_argument("地址不能为空");
        unpack(openArchive(filePathName), outputPath, password, token);
    });
}

void ZipHelper::UnzipAtMost(qint64 maxBytes, const QString &filePathName, const QString &outputPath)
{
    unpack(openArchive(filePathName), outputPath, {}, base::CancelToken::current(), maxBytes);
}

void ZipHelper::UnzipFile(const QByteArray &fileBytes, const QString &outputPath, const QString &password)
{
    if (fileBytes.isNull() || outputPath.isEmpty())
        throw std::invalid_argument("地址不能为空");
    zip_error_t error;
    zip_source_t *source = zip_source_buffer_create(fileBytes.constData(), zip_uint64_t(fileBytes.size()), 0, &error);
    Archive archive(source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr);
    if (!archive) {
        if (source)
            zip_source_free(source);
        throw std::runtime_error("no archive, or a damaged one");
    }
    unpack(std::move(archive), outputPath, password, base::CancelToken::current());
}

// Older forms. The byte streams other than zlib, and the texts, are in OldCompression.cpp.

QByteArray ZipHelper::ZipCompress(QByteArray &data, bool isClearData)
{
    QByteArray packed = deflated(data, Zlib, 9);
    if (isClearData)
        data.fill(0);
    return packed;
}

QByteArray ZipHelper::ZipDeCompress(QByteArray &data, bool isClearData)
{
    auto plain = inflated(data, Zlib, MaxUnpacked);
    if (!plain)
        throw std::runtime_error("no zlib stream, a damaged one, or too large");
    if (isClearData)
        data.fill(0);
    return *std::move(plain);
}

void ZipHelper::ZipCompress(const QStringList &sourceFileLists, const QString &descFile, int compression)
{
    if (compression < 0 || compression > 9)
        throw std::invalid_argument("错误的压缩级别");
    if (!QFileInfo(descFile).dir().exists())
        throw std::invalid_argument("保存目录不存在");
    for (const QString &file : sourceFileLists)
        if (!QFileInfo(file).isFile())
            fail(QStringLiteral("文件%1 不存在！").arg(file));
    pack(sourceFileLists, descFile, {}, base::CancelToken::current(), compression);
}

void ZipHelper::ZipDeCompress(const QString &sourceFile, const QString &path)
{
    if (!QFileInfo(sourceFile).isFile())
        throw std::invalid_argument("要解压的文件不存在。");
    if (!QFileInfo(path).isDir())
        throw std::invalid_argument("要解压到的目录不存在！");
    unpack(openArchive(sourceFile), path, {}, base::CancelToken::current());
}

void ZipHelper::UnzipFile(QIODevice &inputStream, const QString &outputPath, const QString &password)
{
    const QByteArray archive = inputStream.read(MaxUnpacked + 1);
    if (archive.size() > MaxUnpacked)
        throw std::runtime_error("the archive is too large");
    UnzipFile(archive, outputPath, password);
}

static bool addTo(zip_t *archive, const QFileInfo &item, const QString &parentRelPath)
{
    add(archive, item, parentRelPath.isEmpty() ? QString() : parentRelPath + u'/', {});
    return true;
}

bool ZipHelper::ZipFile(const QString &filePathName, const QString &parentRelPath, zip_t *zipOutputStream)
{
    const QFileInfo file(filePathName);
    if (!file.isFile())
        fail(QStringLiteral("[ZipUtility.ZipFile]: no file ") + filePathName);
    return addTo(zipOutputStream, file, parentRelPath);
}

bool ZipHelper::ZipDirectory(const QString &path, const QString &parentRelPath, zip_t *zipOutputStream)
{
    const QFileInfo folder(QDir::cleanPath(path));
    if (!folder.isDir())
        fail(QStringLiteral("[ZipUtility.ZipDirectory]: no folder ") + path);
    return addTo(zipOutputStream, folder, parentRelPath);
}

}
