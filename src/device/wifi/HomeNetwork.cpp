#include "device/wifi/HomeNetwork.h"

#include "device/wifi/WIFI.h"

#include <algorithm>

QString HomeNetwork::refusal() const
{
    constexpr int LongestName = 20, LongestPassword = 32; // characters
    if (ssid.isEmpty())
        return "SSID不能为空";
    if (ssid == QKLibrary::WIFI::PianoAccessPoint)
        return IsThePianos;
    if (QString::fromUtf8(ssid).size() > LongestName)
        return "WIFI名太长,请设置短一点";
    if (password.isEmpty())
        return "密码不能为空";
    if (password.size() > LongestPassword)
        return "密码太长,请设置短一点";
    if (std::ranges::any_of(password, [](QChar letter) { return letter.unicode() > 127; }))
        return "密码只能包含英文字母、数字和半角符号";
    return {};
}

QK::Piano::Communication::Models::Bytes HomeNetwork::payload() const
{
    QK::Piano::Communication::Models::Bytes bytes;
    for (const QByteArray &field : {ssid, password.toLatin1()}) {
        bytes.push_back(uint8_t(field.size()));
        bytes.insert(bytes.end(), field.begin(), field.end());
    }
    return bytes;
}
