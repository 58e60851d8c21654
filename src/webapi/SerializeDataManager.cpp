#include "webapi/SerializeDataManager.h"

#include "base/Files.h"
#include "webapi/AESHelper.h"
#include "webapi/FlieTool.h"

#include <QCborValue>
#include <QFileInfo>

#include <stdexcept>

static constexpr int StoreSlot = 77;

QString SerializeDataManager::storePath(const QString &folder, const QString &name)
{
    return ToolBox::FlieTool::PathOf(folder, name, QStringLiteral(".txt"));
}

void SerializeDataManager::write(const QString &path, const QByteArray &json)
{
    const QByteArray bytes = QK::Helper::AESHelper::Encrypt(json, StoreSlot);
    base::writeFile(path.toStdString(), {bytes.constData(), size_t(bytes.size())});
}

QByteArray SerializeDataManager::read(const QString &path)
{
    auto bytes = base::readFile(path.toStdString());
    if (!bytes || bytes->empty())
        return {};
    return QK::Helper::AESHelper::Decrypt(QByteArray::fromRawData(bytes->data(), qsizetype(bytes->size())), StoreSlot);
}

QByteArray SerializeDataManager::writeBinary(const QString &path, const QJsonValue &value)
{
    const QByteArray bytes = QCborValue::fromJsonValue(value).toCbor();
    base::writeFile(path.toStdString(), {bytes.constData(), size_t(bytes.size())});
    return bytes;
}

QJsonValue SerializeDataManager::readBinary(const QString &path)
{
    return QCborValue::fromCbor(QByteArray::fromStdString(base::readFile(path.toStdString()).value_or(""))).toJsonValue();
}

void SerializeDataManager::failed(const QString &path)
{
    throw std::runtime_error("store " + QFileInfo(path).fileName().toStdString() + " holds something else");
}
