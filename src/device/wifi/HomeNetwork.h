#pragma once
#include "piano/Models.h"

#include <QString>

/// The Wi-Fi that a piano is to join.
struct HomeNetwork {
    static constexpr const char *IsThePianos = "这是钢琴自己的 Wi-Fi，请先连回家里的网络";

    QByteArray ssid;
    QString password;

    /// Why it can't be sent to a piano, for a prompt; empty when it can.
    QString refusal() const;
    /// Name and password, each behind its length. Only without a refusal.
    QK::Piano::Communication::Models::Bytes payload() const;
};
