#pragma once
#include "practice/falling/game3UImanger.h"

#include <QPointer>
#include <QQuickItem>

/// Draws the diamonds and sparks of a game, on no background. It is as wide as the keyboard and stands on it: a diamond's
/// lower tip touches its lower edge at the note's time.
class DiamondField : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(game3UImanger *game READ game WRITE setGame NOTIFY gameChanged)
    /// How far the diamonds fall in one measure.
    Q_PROPERTY(qreal measureHeight MEMBER m_measureHeight NOTIFY measureHeightChanged)
public:
    explicit DiamondField(QQuickItem *parent = nullptr);

    game3UImanger *game() const { return m_game; }
    void setGame(game3UImanger *game);

signals:
    void gameChanged();
    void measureHeightChanged();

protected:
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;

private:
    class Sprites;
    void drawDiamonds(Sprites &sprites, QSizeF sizePx) const;
    void drawSparks(Sprites &sprites, QSizeF sizePx) const;

    QPointer<game3UImanger> m_game;
    qreal m_measureHeight = 400;
};
