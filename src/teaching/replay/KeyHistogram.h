#pragma once
#include "engine/PaintedItem.h"
#include "teaching/replay/Practice_Room.h"

/// Draws how busy each part of a replayed record is. The busiest part fills the height.
class KeyHistogram : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Practice_Room *replay READ replay WRITE setReplay NOTIFY replayChanged)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY lookChanged)
    Q_PROPERTY(qreal leastPitch MEMBER m_leastPitch NOTIFY lookChanged) // closer columns are drawn as one bar
public:
    KeyHistogram();

    Practice_Room *replay() const { return m_replay; }
    void setReplay(Practice_Room *replay);
    void paint(QPainter *painter) override;

signals:
    void replayChanged();
    void lookChanged();

private:
    void takeColumns();

    QPointer<Practice_Room> m_replay;
    QList<RecordedKeys::Column> m_columns;
    QColor m_color;
    qreal m_leastPitch = 8;
};
