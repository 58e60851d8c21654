#pragma once
#include <QByteArray>
#include <QObject>

#include <functional>

/// Hears the datagrams on the port of the piano search, which may run beside it, for as long as the owner lives. Says
/// whether it could begin. A piano that announces itself to one address alone is heard by the listener that began last.
bool listenBesideTheSearch(QObject *owner, std::function<void(const QByteArray &)> hear);

inline QString hexOf(const QByteArray &datagram) { return QString::fromLatin1(datagram.toHex().toUpper()); }
