#pragma once
#include "base/Event.h"

#include <QByteArray>
#include <QList>
#include <QMutex>
#include <QString>

/// The older text link to the piano, which the connection manager once held. In the app no text comes in, and what is
/// sent stays in the lists. Whoever revives the link puts an end there, as the tests do: receive() for what the piano
/// says, soketeByteSList and LJpianoMeesgeList for what it is told. Main thread, but for receive().
class OlderPianoLink {
public:
    static OlderPianoLink &loaclGame();

    struct PianoAttribute {
        QString IPAdderess, MacAdderess;
        float heartTime = 0;
        int pianoState = 0;
    };
    struct Sent {
        QByteArray data, path;
    };
    struct Page {
        bool iscanRead = false;
        QByteArray data;
    };
    static constexpr int MaxSent = 1000, Pages = 1000, MaxText = 1 << 16;

    /// Text from the piano, on any thread: key frames, and short commands and answers. Of more than MaxText characters
    /// that nobody has read yet, the oldest go.
    void receive(const QByteArray &keys, const QByteArray &commands);
    /// Raised by receive(), on its thread.
    base::Event<> received;

    // Each text is given once, so that none is lost or read by two.
    QByteArray GetDateString();  ///< the key frames that have come
    QByteArray GetDateString1(); ///< the commands and answers
    void ClearData();

    /// These two queue bytes for the piano, last or first. While the link is down they do nothing.
    void SendBytes(const QByteArray &data);
    void SendBytesfrist(const QByteArray &data);
    /// The text and a line end.
    void sendString(const QString &text) { SendBytes(text.toLatin1() + "\r\n"); }
    void sendStringFiast(const QString &text) { SendBytesfrist(text.toLatin1() + "\r\n"); }
    /// Keys of a live class, into a ring.
    void sendPageByte(const QByteArray &data);

    /// The piano has accepted the link ("linkok").
    void linkAccepted();
    /// The link is down, and whatever was queued or unread is gone.
    void close();

    // What the piano says of a song in the older text form that it plays. The handler of the older live classes reads it.
    base::Event<QByteArray, QByteArray> lineArrived; ///< "ZD" or "ZC", and the line's number in 4 digits
    base::Event<QByteArray> linePlayed;              ///< the number of the line that sounds now

    int pianostate = 0;               ///< 1 while the link is up
    bool CjONOFFIsSameWithYJ = false; ///< the piano has confirmed that it reports its keys ("CJOK")
    bool isConnectIng = false, isneedChangeTCPUI = false;
    float TCPClicktLinkTime = 0;
    PianoAttribute NowPianoAttribute, oldPianoAttribute;

    QList<Sent> soketeByteSList; ///< the oldest go when there are more than MaxSent
    QList<Page> LJpianoMeesgeList;
    int LJpianoMeesgeList_SaveNum = 0;

private:
    QMutex lockobj; // guards the two texts
    QByteArray exceptionDateString, exceptionDateString1;
};
