#pragma once
// Lists and records kept on the device as enciphered JSON, so that a screen has something to show at once.
#include "base/Files.h"
#include "webapi/Json.h"

/// A store is the file <folder>/<name>.txt. The name may be any text (see ToolBox::FlieTool::PathOf).
/// Saving replaces the store at once; a crash leaves the old one or the new one. Callable from every thread.
class SerializeDataManager {
public:
    /// Throws when the store can't be written.
    template <class T> static void SaveData(const QString &filePath, const QString &filename, const T &obj)
    {
        write(storePath(filePath, filename), QK::WebAPI::Client::toJsonText(obj));
    }

    /// Nothing when the store is missing or empty or holds null. Throws std::runtime_error when it can't be
    /// read, deciphered or understood as a T.
    template <class T> static std::optional<T> LoadData(const QString &filePath, const QString &filename)
    {
        return BenLoadData<T>(storePath(filePath, filename));
    }

    /// For a copy that can be fetched again: a torn or foreign store is set aside and counts as missing.
    template <class T> static std::optional<T> LoadOrSetAside(const QString &filePath, const QString &filename)
    {
        const QString path = storePath(filePath, filename);
        try {
            return BenLoadData<T>(path);
        } catch (const std::exception &error) {
            base::setAside(path.toStdString(), error.what());
            return std::nullopt;
        }
    }

    /// LoadData for a full path, for example one from a listing of the folder.
    template <class T> static std::optional<T> BenLoadData(const QString &filePath)
    {
        const QByteArray text = read(filePath);
        if (text.isEmpty())
            return std::nullopt;
        auto value = QK::WebAPI::Client::fromJsonText<std::optional<T>>(text);
        if (!value)
            failed(filePath);
        return *std::move(value);
    }

    /// A plain binary form, with no name of the record's type. Nothing calls these two. `path` is the whole file name; a null
    /// object is not written.
    template <class T> static QByteArray Serialize(const QString &path, const std::optional<T> &targetObj)
    {
        return targetObj ? writeBinary(path, QK::WebAPI::Client::toJson(*targetObj)) : QByteArray();
    }
    template <class T> static std::optional<T> Deserialize(const QString &path)
    {
        std::optional<T> value;
        return QK::WebAPI::Client::fromJson(readBinary(path), value) ? value : std::nullopt;
    }

private:
    static QByteArray writeBinary(const QString &path, const QJsonValue &value);
    static QJsonValue readBinary(const QString &path);
    static QString storePath(const QString &folder, const QString &name);
    static void write(const QString &path, const QByteArray &json);
    static QByteArray read(const QString &path);
    [[noreturn]] static void failed(const QString &path);
};
