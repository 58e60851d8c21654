#include "device/PianoConfigure.h"

#include "piano/PianoGateway.h"
#include "webapi/HttpApi.h"

#include <QJsonArray>
#include <QJsonDocument>

#include <algorithm>
#include <cmath>

using QK::Piano::Communication::Manager::PianoGateway;
using QK::WebAPI::Client::HttpApi;

bool PianoConfigure::Save()
{
    const auto piano = PianoGateway::CPiano();
    if (!piano)
        return false;
    QJsonArray forces;
    std::ranges::copy(minPowerArray, std::back_inserter(forces));
    const auto reply = HttpApi::setMac(QString::fromStdString(piano->MacStr()),
                                       QString::fromUtf8(QJsonDocument(forces).toJson(QJsonDocument::Compact)));
    return reply && reply->Code == 0;
}

bool PianoConfigure::Read()
{
    const auto piano = PianoGateway::CPiano();
    const auto text = piano ? HttpApi::GetDriveConfig(QString::fromStdString(piano->MacStr())) : std::nullopt;
    const QJsonArray forces = QJsonDocument::fromJson(text.value_or(QString()).toUtf8()).array();
    if (size_t(forces.size()) != minPowerArray.size()
        || !std::all_of(forces.begin(), forces.end(), [](const QJsonValue &force) { return force.isDouble(); }))
        return false;
    std::transform(forces.begin(), forces.end(), minPowerArray.begin(), [](const QJsonValue &force) { return force.toInt(); });
    return true;
}

int PianoConfigure::PowerTransformation(float power)
{
    using QK::Piano::Communication::Models::PianoTypeEnum;
    const auto piano = PianoGateway::IsConnected() ? PianoGateway::CPiano() : std::nullopt;
    if (!piano || piano->PianoType() != PianoTypeEnum::Piano)
        return int(500 - std::clamp(power, 1.f, 499.f));
    return int(std::clamp(std::nearbyint(std::pow(double(std::max(power, 1.f)), -0.562) * double(4665.8f)), 1., 499.));
}
