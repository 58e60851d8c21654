#pragma once
// gzip of byte arrays, zip archives of files and folders.
#include <QByteArray>
#include <QString>
#include <QStringList>

#include <future>
#include <optional>

class QIODevice;
struct zip;

namespace QK::Helper {

class ZipHelper {
public:
    /// More than this is not unpacked: a small file could otherwise fill memory or disk.
    static constexpr qint64 MaxUnpacked = qint64(256) << 20; // bytes of one gzip stream
    static constexpr qint64 MaxArchive = qint64(2) << 30;    // bytes of all files of an archive
    static constexpr int MaxEntries = 20000;

    static QByteArray GZipCompress(const QByteArray &data);
    /// Nothing when the data is not gzip, damaged, cut off or too large.
    static std::optional<QByteArray> GZipDeCompress(const QByteArray &data, qint64 maxBytes = MaxUnpacked);
    /// With isClearData the input is overwritten with zeros afterwards.
    static QByteArray GZipCompress(QByteArray &data, bool isClearData);
    static std::optional<QByteArray> GZipDeCompress(QByteArray &data, bool isClearData);

    /// The archive is written on a pool task and appears, whole, when that is done. The future tells when; its
    /// get() throws what went wrong. It may be thrown away. A folder is stored under its own name.
    static std::future<void> Zip(const QStringList &fileOrDirectoryArray, const QString &outputPathName,
                                 const QString &password = {});
    /// The same for unpacking. Entries that would land outside the output folder are left out.
    static std::future<void> UnzipFile(const QString &filePathName, const QString &outputPath, const QString &password = {});
    /// For a stranger's archive: unpacks on the caller's thread, and throws std::runtime_error when it grows beyond this.
    static void UnzipAtMost(qint64 maxBytes, const QString &filePathName, const QString &outputPath);
    /// Unpacks an archive held in memory, on the caller's thread. Throws std::runtime_error.
    static void UnzipFile(const QByteArray &fileBytes, const QString &outputPath, const QString &password = {});

    // The rest is older, and nothing calls it. Errors are thrown, and leave the input as it was.

    /// zlib, a tar archive of one file, and bzip2.
    static QByteArray ZipCompress(QByteArray &data, bool isClearData);
    static QByteArray ZipDeCompress(QByteArray &data, bool isClearData);
    static QByteArray TarCompress(QByteArray &data, bool isClearData);
    static QByteArray TarDeCompress(QByteArray &data, bool isClearData);
    static QByteArray BZipCompress(QByteArray &data, bool isClearData);
    static QByteArray BZipDeCompress(QByteArray &data, bool isClearData);
    /// The same for texts, packed as Base64.
    static QString GZipCompress(const QString &text);
    static QString GZipDeCompress(const QString &text);
    static QString ZipCompress(const QString &text);
    static QString ZipDeCompress(const QString &text);
    static QString TarCompress(const QString &text);
    static QString TarDeCompress(const QString &text);
    static QString BZipCompress(const QString &text);
    static QString BZipDeCompress(const QString &text);

    /// Archives, on the caller's thread. Files are stored under their bare names; `compression` is 0 to 9.
    static void ZipCompress(const QStringList &sourceFileLists, const QString &descFile, int compression);
    /// Into a folder that is there.
    static void ZipDeCompress(const QString &sourceFile, const QString &path);
    static void UnzipFile(QIODevice &inputStream, const QString &outputPath, const QString &password = {});
    /// Add a file, or a folder with all that is in it, to an open archive of libzip.
    static bool ZipFile(const QString &filePathName, const QString &parentRelPath, zip *zipOutputStream);
    static bool ZipDirectory(const QString &path, const QString &parentRelPath, zip *zipOutputStream);
};

}
