#pragma once
#include "Sheet.h"

#include <QPointer>
#include <QQuickItem>
#include <set>

/// Shows one row of a `Sheet` in its place on the page, on no background; give it the sheet's `pageSize`.
///
/// The row is painted in narrow tiles, each once: moving the item or scrolling it paints only what comes into view, and
/// colouring a note only the tile that it is on. A hidden item holds no pictures.
class SheetRow : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Sheet *sheet READ sheet WRITE setSheet NOTIFY sheetChanged)
    /// From 0; nothing is shown for a row that the sheet doesn't have.
    Q_PROPERTY(int row READ row WRITE setRow NOTIFY rowChanged)
    /// The sheet's x at the item's left edge; may be negative. For a fixed playhead: `sheet.xAt(0, position) - playhead.x`.
    Q_PROPERTY(qreal scrollX READ scrollX WRITE setScrollX NOTIFY scrollXChanged)
public:
    explicit SheetRow(QQuickItem *parent = nullptr);

    Sheet *sheet() const { return m_sheet; }
    void setSheet(Sheet *sheet);
    int row() const { return m_row; }
    void setRow(int row);
    qreal scrollX() const { return m_scrollX; }
    void setScrollX(qreal x);

    /// How many tiles have been painted so far.
    int paintedTiles() const { return m_paintedTiles; }

signals:
    void sheetChanged();
    void rowChanged();
    void scrollXChanged();

protected:
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &value) override;

private:
    void repaintAll();
    void repaintArea(int row, qreal left, qreal right);
    QImage paintTile(int tile, const QRect &bandPx);

    QPointer<Sheet> m_sheet;
    int m_row = 0;
    qreal m_scrollX = 0;
    bool m_isAllStale = true;
    std::set<int> m_staleTiles;
    int m_paintedTiles = 0;
};
