#include "social/IM.h"

#include "account/SeverLoad.h"
#include "base/Debugger.h"
#include "base/Files.h"
#include "messaging/ToolBox.h"

#include <QJsonDocument>

namespace ToolBox {

namespace {
constexpr QByteArrayView ByteOrderMark = "\xEF\xBB\xBF";

std::filesystem::path configurationPath() { return (SeverLoad::LocalAllPaths + "/IMConfigurationFile.txt").toStdString(); }

std::optional<IMConfigurationFile> parseConfiguration(QByteArray bytes)
{
    using QK::WebAPI::Client::fromJson;
    if (bytes.startsWith(ByteOrderMark))
        bytes.remove(0, ByteOrderMark.size());
    const QJsonDocument document = QJsonDocument::fromJson(bytes);
    IMConfigurationFile lists;
    if (document.isObject() && fromJson(document[u"ToppingMessgeS"], lists.ToppingMessgeS)
        && fromJson(document[u"NoDisturbMessgeS"], lists.NoDisturbMessgeS))
        return lists;
    return std::nullopt;
}

QByteArray jsonList(const QStringList &ids)
{
    return QJsonDocument(QJsonArray::fromStringList(ids)).toJson(QJsonDocument::Compact);
}
}

void IM::Get_IMConfigurationFile()
{
    iMConfiguration = {};
    if (SeverLoad::LocalAllPaths.isEmpty())
        return;
    try {
        const auto bytes = base::readFile(configurationPath());
        if (!bytes)
            return;
        if (const auto lists = parseConfiguration(QByteArray::fromStdString(*bytes)))
            iMConfiguration = *lists;
        else
            base::setAside(configurationPath(), "no chat settings");
    } catch (const std::system_error &error) {
        Debugger::Log(std::string("chat settings not read: ") + error.what());
    }
}

void IM::Set_IMConfigurationFile()
{
    if (SeverLoad::LocalAllPaths.isEmpty())
        return;
    // By hand: QJsonObject would sort the members.
    const QByteArray bytes = ByteOrderMark.toByteArray() + R"({"ToppingMessgeS":)" + jsonList(iMConfiguration.ToppingMessgeS)
                             + R"(,"NoDisturbMessgeS":)" + jsonList(iMConfiguration.NoDisturbMessgeS) + '}';
    try {
        base::writeFile(configurationPath(), bytes.toStdString());
    } catch (const std::system_error &error) {
        Debugger::Log(std::string("chat settings not saved: ") + error.what());
    }
}

void IM::AddToppingMessge(const QString &id)
{
    if (id.isEmpty() || jungeIsToppingMessge(id))
        return;
    iMConfiguration.ToppingMessgeS += id;
    Set_IMConfigurationFile();
}

void IM::RemoveToppingMessge(const QString &id)
{
    if (iMConfiguration.ToppingMessgeS.removeAll(id))
        Set_IMConfigurationFile();
}

void IM::AddNoDisturbMessge(const QString &id)
{
    if (jungeIsNoDisturbMessge(id))
        return;
    iMConfiguration.NoDisturbMessgeS += id;
    Set_IMConfigurationFile();
}

void IM::RemoveNoDisturbMessge(const QString &id)
{
    if (iMConfiguration.NoDisturbMessgeS.removeAll(id))
        Set_IMConfigurationFile();
}

QString IM::messgeToShow(const im::Element &element)
{
    switch (element.type) {
    case im::ElemType::Image: return "[图片]";
    case im::ElemType::Sound: return "[语音]";
    case im::ElemType::Custom: {
        const auto envelope = customMessage::of(element);
        return envelope ? envelope->preview() : "[未知]";
    }
    case im::ElemType::File: return "[文件]";
    case im::ElemType::Video: return "[视频]";
    case im::ElemType::None: break;
    }
    return {};
}

QString IM::FileSizetoString(qint64 sizeBytes)
{
    static const char *const units[] = {"B", "KB", "M", "G"};
    double size = double(std::max<qint64>(sizeBytes, 0));
    size_t unit = 0;
    for (; unit + 1 < std::size(units) && size >= 1024; ++unit)
        size /= 1024;
    return QString::number(std::floor(size * 100) / 100, 'g', 7) + units[unit];
}

}
