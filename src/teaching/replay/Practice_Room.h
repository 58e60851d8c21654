#pragma once
#include "engine/Statics.h"
#include "shell/Load.h"
#include "teaching/replay/KeyFeeder.h"
#include "teaching/rooms/LivePiano.h"

/// Replays one practice record at a time on the user's piano: the panel of the records page.
class Practice_Room : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(double recordId READ recordId NOTIFY recordChanged) // 0 while none is switched on
    Q_PROPERTY(LoadState *load READ load CONSTANT)
    Q_PROPERTY(bool playing READ PlayStarTime NOTIFY playingChanged)
    Q_PROPERTY(double positionMs READ positionMs NOTIFY positionChanged)
    Q_PROPERTY(QString time READ time NOTIFY positionChanged)
    Q_PROPERTY(double lengthMs READ lengthMs NOTIFY keysChanged)
    Q_PROPERTY(QString alltime READ alltime NOTIFY keysChanged)
public:
    using PracticerRecord = QK::WebAPI::Client::PracticerRecord;
    enum Mode {
        Listen = 1, ///< the pupil may still be playing: new keys are fetched every ten seconds
        History = 2
    };

    static inline Flag isClear; ///< asks a running replay to stop

    Practice_Room();

    /// Fetches the record's keys and plays them from the start, in place of the last record.
    void InitData(const PracticerRecord &record, Mode mode);
    /// Switches the record off.
    Q_INVOKABLE void UnInit();

    // The panel's buttons
    Q_INVOKABLE void PlayOnOff();
    Q_INVOKABLE void PlayFastForward();
    Q_INVOKABLE void PlayBackOff();
    // Its slider
    Q_INVOKABLE void OnSliderClick(double valueMs) const;
    Q_INVOKABLE void OnSliderBeginDrag(double valueMs);
    Q_INVOKABLE void OnSliderEndDrag(double valueMs);
    /// Playing goes on from there; a paused replay stays paused.
    Q_INVOKABLE void seek(double valueMs);

    /// "00:01:05"
    Q_INVOKABLE static QString ToTimeFormat(double ms);

    qint64 recordId() const { return PracticerRecords.Id; }
    LoadState *load() { return &m_load; }
    bool isFollowing() const { return isPlayData; }
    /// It is playing, or will as soon as the piano is in live play.
    bool PlayStarTime() const { return m_state == Playing; }
    double positionMs() const { return m_positionMs; }
    double lengthMs() const { return m_keys.lengthMs(); }
    QString time() const { return ToTimeFormat(m_positionMs); }
    QString alltime() const { return ToTimeFormat(lengthMs()); }
    const RecordedKeys &keys() const { return m_keys; }

    void Update(double dt) override;
    void onDestroy() override;

signals:
    void recordChanged();
    void playingChanged();
    void positionChanged();
    void keysChanged();

private:
    enum State { Paused, Playing, Ended };

    void Init(const RecordedKeys &keys);
    void play() { playFrom(m_keys.firstFrom(m_positionMs)); }
    void playFrom(size_t firstKey);
    void startPiano();
    void halt(State state);
    void setState(State state);
    void setPosition(double ms);
    void fetchNewKeys();
    void addLiveKeys(const RecordedKeys::Keys &keys);

    PracticerRecord PracticerRecords;
    RecordedKeys m_keys;
    KeyFeeder m_feeder{m_keys};
    std::shared_ptr<LivePiano> m_piano = LivePiano::share();
    Load<RecordedKeys> m_load{this};
    State m_state = Paused;
    uint32_t m_positionMs = 0;
    size_t m_firstKey = 0;
    bool isPlayData = false;
    double UpdateDataTime = 0, m_feedSeconds = 0; // until the next fetch, and the next keys for the piano
};
