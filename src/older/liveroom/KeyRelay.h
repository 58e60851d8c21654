#pragma once
#include "older/liveroom/PianoResync.h"

#include <QList>

#include <array>

/// Hands the keys of another piano, which come as text, on to this one, a little later than they were played. It remembers
/// the last ones, in case this piano has missed a release. Once a part of the chat's controller. Main thread.
///
/// Key text is a list of items, each followed by "|": "FA", the kind, the key (1 to 88, or 89 for the pedal), its force,
/// its time on the clock, the line's number, "FCFD".
class KeyRelay {
public:
    struct LJBufa {
        int keyNum = 0;
        bool isON = false;
        int index = 0;
    };
    /// A frame that is sent again unless the piano confirms it in time. Nothing asks for that yet.
    struct LJDataStruct {
        QByteArray data;
        int index = 0;
        float distroyTime = 0;
    };
    /// Sensor data of another piano, which once came over the video service.
    struct YCData {
        QByteArray data;
        double TimePoint = 0;
        int ImYCIndex = 0;
    };
    static constexpr int Pedal = 89, ItemLength = 22, delayTime = 200;

    explicit KeyRelay(PianoResync &resync) : m_resync(resync) {}

    /// Relays the whole items, and gives back the text after the last "|".
    QByteArray ZiBoDGDataDeal(const QByteArray &data);
    /// Takes the pieces "NotMust&Piano&data&time&index", each followed by "|". Nothing sends or reads them yet.
    void dealFrameData(const QByteArray &data);
    /// Answers the piano, which has missed some frames, with those of them that were releases.
    void LjDownBufaDeal(const QByteArray &request);
    /// The piano has taken the frame of this index.
    void confirm(int index);
    /// One frame's time. False when nothing waits.
    bool step(double dt);

    /// A key for the piano: "LJ", the index, the time, the key, the force, "ZY". Numbers that are too long lose their end.
    static QByteArray lJSendDataToByte(int index, int timeLine, int keyNum, int power, bool iscler = false);
    /// Empties the piano.
    static QByteArray clearFrame() { return lJSendDataToByte(0, 0, 0, 0, true); }

    /// Each key, and by how many ms it is early for the piano.
    base::Event<int> relayed;

    QList<YCData> PianoYCDataList; ///< the last 100
    QList<LJDataStruct> lJDataStructList;
    QByteArray LjsendByetSum; ///< goes to the piano with the next frame

private:
    void relay(int key, int force, int timeMs);
    PianoResync &m_resync;
    std::array<LJBufa, 250> lJBufaArray;
    int getNum = 0;
};
