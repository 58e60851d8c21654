#include "messaging/ToolBox.h"

namespace ToolBox {

namespace api = QK::WebAPI::Client;

// Written by hand, because QJsonObject sorts its keys.
static QString jsonMember(const char *name, const QJsonValue &value)
{
    const QJsonValue written = value.isNull() ? QJsonValue(QLatin1String("")) : value;
    return QStringLiteral("\"%1\":%2").arg(QLatin1String(name), QString::fromUtf8(api::writeJson(written)));
}

QString customMessage::toJson() const { return u'{' + jsonMember("type", int(type)) + u',' + jsonMember("data", data) + u'}'; }

im::Element customMessage::toElement() const { return {.type = im::ElemType::Custom, .data = toJson()}; }

std::optional<customMessage> customMessage::of(const im::Element &element)
{
    if (element.type != im::ElemType::Custom)
        return std::nullopt;
    const QJsonObject envelope = api::readJson(element.data.toUtf8()).value_or(QJsonValue()).toObject();
    if (!envelope[u"type"].isDouble() || !envelope[u"data"].isString())
        return std::nullopt;
    return customMessage{customMessageType(envelope[u"type"].toInt(-1)), envelope[u"data"].toString()};
}

QString Work::toJson() const
{
    QStringList members;
    eachField(*this, [&](const char *name, const auto &field) { members += jsonMember(name, api::toJson(field)); });
    return u'{' + members.join(u',') + u'}';
}

std::optional<Work> Work::fromJson(const QString &text)
{
    const auto json = api::readJson(text.toUtf8());
    Work card;
    if (!json || !json->isObject() || !api::fromJson(*json, card))
        return std::nullopt;
    return card;
}

QString Work::title() const { return isFree() ? u"自由练习"_qs : workName.isEmpty() ? u"曲谱练习"_qs : workName.simplified(); }

QString Work::summary() const
{
    static constexpr int LongestTitle = 100; // a card is not checked, and this line travels with the hand-in
    if (model == 0)
        return PricticeSum == 0 ? QStringLiteral("自由练习") : QStringLiteral("自由练习 · %1次").arg(PricticeSum);
    return workName.isEmpty() ? QStringLiteral("曲谱练习") : u"曲谱练习 · "_qs + workName.simplified().left(LongestTitle);
}

}
