#pragma once
#include <QTcpSocket>

/// The connection of an older call to its live server, which passes text on to the others. It comes back by itself until it
/// is closed. Main thread.
class LiveTextLink : public QObject {
    Q_OBJECT
public:
    LiveTextLink();

    /// Connects to this address, or closes the link when it is empty. False, and closed, when it is no address.
    bool ConnectSeverRoom(const QString &Ip, int port);
    void sendPianoMessge(const QByteArray &messge);
    /// One frame's time: tries to connect, and says now and then that this end still lives.
    void step(double dt);

    bool zhiBoServiceState = false; ///< the server took what was last sent

signals:
    void received(const QByteArray &text);

private:
    bool send(const QByteArray &text);
    void receive();

    QTcpSocket pianoSocket;
    QString serverIp;
    quint16 serverPort = 0;
    double pianoSocketHerat = 0; // seconds since something came or the last sign of life went
    double m_untilAttempt = 0;
    bool m_tried = false;
};
