#pragma once
#include "works/player/WorkPlayback.h"

#include <QPointer>

/// The control bar over a work's video: its slider, its time label, and when it is shown. While the slider is held only
/// the label follows it; video and piano move when it is let go, after a drag or a mere press.
class UseExtendedSlider : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(WorkPlayback *playback READ playback WRITE setPlayback NOTIFY playbackChanged REQUIRED)
    Q_PROPERTY(bool barShown MEMBER PlaySliderBool NOTIFY barShownChanged)
    Q_PROPERTY(double seconds READ seconds NOTIFY timeChanged)
    Q_PROPERTY(QString timeText READ timeText NOTIFY timeChanged)
public:
    static constexpr double ShownSeconds = 6;

    /// A tap on the video.
    Q_INVOKABLE void OnSliderShowOrCloes() { showBar(!PlaySliderBool); }
    /// The slider is pressed or dragged.
    Q_INVOKABLE void OnSliderClick(double value);
    /// It is let go.
    Q_INVOKABLE void OnSliderEndDrag();

    /// "01:05", and from an hour on "1:02:05".
    static QString clockText(double seconds);

    WorkPlayback *playback() const { return m_playback; }
    void setPlayback(WorkPlayback *playback);
    double seconds() const;
    QString timeText() const;
    void Update(double dt) override;

signals:
    void playbackChanged();
    void barShownChanged();
    void timeChanged();

private:
    void showBar(bool shown);

    QPointer<WorkPlayback> m_playback;
    std::optional<double> m_heldSeconds; // where the finger holds the slider
    bool PlaySliderBool = true;
    double PlaySliderTime = ShownSeconds;
};
