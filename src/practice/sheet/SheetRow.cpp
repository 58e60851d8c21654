#include "SheetRow.h"

#include "engine/Design.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGImageNode>
#include <cmath>
#include <utility>

namespace {

constexpr int TileWidthPx = 256;

int tileAt(qreal xPx) { return int(std::floor(xPx / TileWidthPx)); }

/// Its children are the tiles in view, by their number from the row's left edge.
// Under a plain QSGNode the software renderer would place tiles that are added later at the window's origin.
struct TilesNode : QSGTransformNode {
    std::map<int, QSGImageNode *> tiles;
};

}

SheetRow::SheetRow(QQuickItem *parent) : QQuickItem(parent) { setFlag(ItemHasContents); }

void SheetRow::setSheet(Sheet *sheet)
{
    if (sheet == m_sheet)
        return;
    if (m_sheet)
        m_sheet->disconnect(this);
    m_sheet = sheet;
    if (sheet) {
        connect(sheet, &Sheet::layoutChanged, this, &SheetRow::repaintAll);
        connect(sheet, &Sheet::lookChanged, this, &SheetRow::repaintAll);
        connect(sheet, &Sheet::areaChanged, this, &SheetRow::repaintArea);
        connect(sheet, &QObject::destroyed, this, &SheetRow::repaintAll);
    }
    repaintAll();
    emit sheetChanged();
}

void SheetRow::setRow(int row)
{
    if (std::exchange(m_row, row) == row)
        return;
    repaintAll();
    emit rowChanged();
}

void SheetRow::setScrollX(qreal x)
{
    if (!std::isfinite(x) || std::exchange(m_scrollX, x) == x)
        return;
    update();
    emit scrollXChanged();
}

void SheetRow::repaintAll()
{
    m_isAllStale = true;
    update();
}

void SheetRow::repaintArea(int row, qreal left, qreal right)
{
    if (row != m_row)
        return;
    const qreal zoom = Design::get().zoom();
    for (int tile = tileAt(left * zoom - 2); tile <= tileAt(right * zoom + 2); ++tile)
        m_staleTiles.insert(tile);
    update();
}

void SheetRow::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.size() != before.size())
        repaintAll();
}

void SheetRow::itemChange(ItemChange change, const ItemChangeData &value)
{
    QQuickItem::itemChange(change, value);
    if (change == ItemVisibleHasChanged)
        update();
}

QImage SheetRow::paintTile(int tile, const QRect &bandPx)
{
    QImage image(TileWidthPx, bandPx.height(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    m_sheet->paint(painter, m_row, image.rect().translated(tile * TileWidthPx, bandPx.top()));
    ++m_paintedTiles;
    return image;
}

QSGNode *SheetRow::updatePaintNode(QSGNode *node, UpdatePaintNodeData *)
{
    const qreal zoom = Design::get().zoom();
    const int widthPx = int(width() * zoom);
    const QRect bandPx = m_sheet ? m_sheet->bandPx(m_row) & QRect(0, 0, widthPx, int(height() * zoom)) : QRect();
    if (!isVisible() || bandPx.isEmpty()) {
        delete node;
        return nullptr;
    }
    auto *root = node ? static_cast<TilesNode *>(node) : new TilesNode;
    const int scrollPx = int(std::round(std::clamp(m_scrollX * zoom, -1e9, 1e9)));
    const int first = std::max(0, tileAt(scrollPx)), last = tileAt(scrollPx + widthPx - 1);
    std::erase_if(root->tiles, [&](const auto &entry) {
        const bool isGone = m_isAllStale || entry.first < first || entry.first > last || m_staleTiles.contains(entry.first);
        if (isGone)
            delete entry.second;
        return isGone;
    });
    m_isAllStale = false;
    m_staleTiles.clear();

    // The tiles lie on whole pixels of the display, wherever the item does.
    const QPointF cornerPx = mapToScene({0, 0}) * window()->effectiveDevicePixelRatio();
    const QPointF shiftPx = QPointF(cornerPx.toPoint()) - cornerPx;
    for (int tile = first; tile <= last; ++tile) {
        QSGImageNode *&image = root->tiles[tile];
        if (!image) {
            image = window()->createImageNode();
            image->setTexture(window()->createTextureFromImage(paintTile(tile, bandPx)));
            image->setOwnsTexture(true);
            image->setFiltering(QSGTexture::Nearest);
            root->appendChildNode(image);
        }
        const int leftPx = tile * TileWidthPx - scrollPx;
        const QRectF shownPx = QRect(leftPx, 0, TileWidthPx, bandPx.height()) & QRect(0, 0, widthPx, bandPx.height());
        const QRectF rect((shownPx.topLeft() + QPoint(0, bandPx.top()) + shiftPx) / zoom, shownPx.size() / zoom);
        if (rect != image->rect() || shownPx.translated(-leftPx, 0) != image->sourceRect()) {
            image->setSourceRect(shownPx.translated(-leftPx, 0));
            image->setRect(rect);
        }
    }
    return root;
}
