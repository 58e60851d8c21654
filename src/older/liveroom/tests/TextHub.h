#pragma once
#include <QTcpServer>
#include <QTcpSocket>

/// A live server: passes what one member says on to the others.
struct TextHub : QTcpServer {
    TextHub()
    {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *member = nextPendingConnection();
            members += member;
            connect(member, &QTcpSocket::disconnected, this, [this, member] { members.removeAll(member); });
            connect(member, &QTcpSocket::readyRead, this, [this, member] {
                QByteArray text = member->readAll();
                heard += text;
                text.replace("Hreat", ""); // a sign of life is for the server alone
                for (auto *other : members)
                    if (other != member)
                        other->write(text);
            });
        });
    }
    QList<QTcpSocket *> members;
    QByteArray heard;
};
