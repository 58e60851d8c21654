#pragma once
#include "piano/Models.h"

#include <QByteArray>
#include <QList>

/// Key events in the older text protocol, 22 characters each. Numbers are hexadecimal:
///     "FADF", key (2), force (4), time in ms (6), sequence number (2), "FCFD"
///     "FAFB", key (2), "AA" for down or "BA" for up, time in ms (6), 4 characters without meaning, "FCFD"
namespace KeyFrames {

using Key = QK::Piano::Communication::Models::LiveKey;

constexpr int Length = 22;

/// Nothing for other text, for a key that no piano has, and for other events of the second form.
std::optional<Key> read(QByteArrayView frame);

/// Takes all that is complete out of the text, and gives the events whose frames begin so.
QList<Key> take(QByteArray &text, QByteArrayView head = "FA");

}
