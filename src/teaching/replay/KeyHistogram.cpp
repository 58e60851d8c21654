#include "teaching/replay/KeyHistogram.h"

#include <QPainter>

KeyHistogram::KeyHistogram()
{
    setAntialiasing(true);
    connect(this, &KeyHistogram::lookChanged, this, [this] { update(); });
}

void KeyHistogram::setReplay(Practice_Room *replay)
{
    if (m_replay)
        m_replay->disconnect(this);
    m_replay = replay;
    if (replay)
        connect(replay, &Practice_Room::keysChanged, this, &KeyHistogram::takeColumns);
    takeColumns();
    emit replayChanged();
}

void KeyHistogram::takeColumns()
{
    m_columns = m_replay ? m_replay->keys().BakePlayList() : QList<RecordedKeys::Column>();
    update();
}

void KeyHistogram::paint(QPainter *painter)
{
    const qsizetype count = std::min(m_columns.size(), qsizetype(width() / std::max(m_leastPitch, 1.0)));
    if (count <= 0)
        return;
    std::vector<int> tops(count);
    for (qsizetype at = 0; at < m_columns.size(); ++at) {
        int &top = tops[at * count / m_columns.size()];
        top = std::max(top, m_columns[at].top);
    }
    const qreal pitch = width() / count, gap = std::min(pitch / 3, m_leastPitch), least = m_leastPitch / 3;
    const qreal scale = height() / std::max(std::ranges::max(tops), 1);
    painter->setPen(Qt::NoPen);
    painter->setBrush(m_color);
    for (qsizetype at = 0; at < count; ++at) {
        const qreal tall = std::max(tops[at] * scale, least);
        painter->drawRoundedRect(QRectF(at * pitch + gap / 2, height() - tall, pitch - gap, tall), least, least);
    }
}
