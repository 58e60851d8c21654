#pragma once
#include <QProcess>

#include <functional>

/// Records this desktop's screen and microphone into an MP4 file, with the program ffmpeg.
class FFRecorder : public QObject {
    Q_OBJECT
public:
    enum RecordType { GDIGRAB, DSHOW }; ///< the app's window, the whole screen
    enum Resolution { _1280x720, _1920x1080, _Auto };
    enum Framerate { _14 = 14, _24 = 24, _30 = 30, _45 = 45, _60 = 60 };
    enum Bitrate { // kbit/s
        _1000k = 1000,
        _1500k = 1500,
        _2000k = 2000,
        _2500k = 2500,
        _3000k = 3000,
        _3500k = 3500,
        _4000k = 4000,
        _5000k = 5000,
        _8000k = 8000
    };
    enum OutputPath { Desktop, StreamingAsset, DataPath, Custom }; ///< StreamingAsset is the program's own folder

    RecordType recordType = DSHOW;
    Resolution resolution = _1280x720;
    Framerate framerate = _24;
    Bitrate bitrate = _1500k;
    OutputPath outputPath = Desktop;
    QString customOutputPath;
    QString fileName;    ///< without extension; empty for one that is made from the time
    bool _debug = false; ///< shows what ffmpeg says

    FFRecorder();
    /// Gives a recording that is being stopped the time to end, and cuts off any other.
    ~FFRecorder() override;

    void StartRecording();
    /// Lets ffmpeg finish the file, and calls then.
    void StopRecording(std::function<void()> stopped = {});
    bool IsRecording() const { return m_ffmpeg.state() != QProcess::NotRunning; }
    bool isStopping() const { return m_stopping; }
    /// The file of the present or last recording.
    QString file() const { return m_file; }

    /// What ffmpeg hears: the sound server's input, else that of the first sound card, or nothing where there is neither.
    static QStringList soundInput();
    static QSize screenPixels();

signals:
    void recordingChanged();

private:
    QStringList ParseSettings();
    QSize size() const;
    void onFinished();
    QProcess m_ffmpeg;
    QString m_file;
    QByteArray m_said; // the end of what ffmpeg says
    bool m_stopping = false;
    std::function<void()> m_stopped;
};
