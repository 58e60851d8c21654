#include "works/player/UseExtendedSlider.h"

void UseExtendedSlider::setPlayback(WorkPlayback *playback)
{
    m_playback = playback;
    if (playback)
        for (auto signal : {&VideoPlayer::positionChanged, &VideoPlayer::durationChanged})
            connect(playback->video(), signal, this, &UseExtendedSlider::timeChanged);
    emit playbackChanged();
}

void UseExtendedSlider::OnSliderClick(double value)
{
    m_heldSeconds = value;
    emit timeChanged();
}

void UseExtendedSlider::OnSliderEndDrag()
{
    if (const auto target = std::exchange(m_heldSeconds, std::nullopt))
        m_playback->SetVideoTimeValueChange(*target);
    showBar(true);
    emit timeChanged();
}

void UseExtendedSlider::Update(double dt)
{
    if (PlaySliderBool && !m_heldSeconds && (PlaySliderTime -= dt) < 0)
        showBar(false);
}

void UseExtendedSlider::showBar(bool shown)
{
    PlaySliderTime = ShownSeconds;
    if (std::exchange(PlaySliderBool, shown) != shown)
        emit barShownChanged();
}

double UseExtendedSlider::seconds() const
{
    return m_heldSeconds.value_or(m_playback ? m_playback->video()->positionSeconds() : 0);
}

QString UseExtendedSlider::timeText() const
{
    return clockText(seconds()) + " / " + clockText(m_playback ? m_playback->video()->durationSeconds() : 0);
}

QString UseExtendedSlider::clockText(double seconds)
{
    const QString full = VideoPlayer::clockText(seconds);
    return full.startsWith("00:") ? full.mid(3) : full.mid(full.startsWith(u'0'));
}
