#pragma once
// gzip of byte arrays, zip archives of files and folders.
#include <QByteArray>
#include <QString>
#include <QStringList>

#include <future>
#include <optional>

namespace QK::Helper {

class ZipHelper {
public:
    /// More than this is not unpacked: a small file could otherwise fill memory or disk.
    static constexpr qint64 MaxUnpacked = qint64(256) << 20; // bytes of one gzip stream
    static constexpr qint64 MaxArchive = qint64(2) << 30;    // bytes of all files of an archive
    static constexpr int MaxEntries = 20000;

    static QByteArray GZipCompress(const QByteArray &data);
    /// Nothing when the data is not gzip, damaged, cut off or too large.
    static std::optional<QByteArray> GZipDeCompress(const QByteArray &data);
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
};

}
