#pragma once
#include "older/link/OlderHandler.h"
#include "webapi/Records.h"

#include <array>

/// Plays a song on the piano over the older text link: it sends the song's lines ahead of the music, again when the piano
/// has not confirmed them, and follows the piano's reports with a clock. It lives as long as the main scene.
class Ble_Play_manger : public OlderHandler {
public:
    struct note {
        int keyNum = 0, Power = 0, Direction = 0; ///< no key: an empty field; the length in ms
    };
    using Notes = std::array<note, 6>;
    /// A chord. One of more than 6 notes has a second text.
    struct line {
        int xuhao = 0; ///< its number, from 1 on; 0 if the song has no such line
        int lineTime = 0, haveArrayNum = 0;
        std::array<Notes, 2> texts;
    };
    /// A line whose texts the piano has not confirmed yet.
    struct sendData {
        line sent;
        bool haveD = false, haveC = false;
        double OverTime = 0;
    };

    static inline Ble_Play_manger *instance = nullptr;
    static inline bool ISDifference = false; ///< the piano is to start when the video has come to the music
    /// A work's video is watched, and the piano doesn't start by itself.
    static bool isPlayVideo();

    /// Takes a song's text. Unless `num` is 1, four or five lines of another kind follow the song's.
    void Txt_read(const QString &txt, int num);
    /// Plays from StatrPlayTime on, or stops.
    void playClick(bool isPlay);
    /// Fetches a song's text and plays it.
    void LoadingData(const QK::WebAPI::Client::Music &song);
    void SendBytes(const QString &data);

    void dealZDdata(const QByteArray &data);
    void zdSendDataNum(const QByteArray &type, const QByteArray &data);

    const QList<line> &lines() const { return Lines; }
    /// Where the music is, in seconds of the song.
    double musicalTime() const { return musicalTimeNow; }

    double PlaySpeed = 1;
    int StatrPlayTime = 0; ///< ms

    void Awake() override;
    void onDestroy() override;

private:
    bool step(double dt) override;
    void sendAhead();
    void sendZDData(const line &dataLine);
    void startPiano();
    void startWithVideo();

    QList<line> Lines; // by number, from 1 at index 0
    std::array<sendData, 10> sendDataArray;
    bool isStatr = false, sendIsOver = true, hasStarted = false;
    int StatrPlayNum = 0;                               // the index of the run's first line, from which the piano counts
    int nowSendNum = 0, nowPlayNum = 0, OldPlayNum = 0; // lines sent, played, and last reported
    double musicalTimeNow = 0, musicalTimeSun = 0;      // seconds of the song, and its length
    double m_restSeconds = 0;
};
