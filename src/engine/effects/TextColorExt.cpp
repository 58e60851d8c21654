/*
 * Takes a picture of the parent item, keeps its alpha as a stencil and fills that with a gradient.
 * refresh() drops the old stencil and asks for a polish; updatePolish() starts the grab, and
 * takeShape() gets the picture later, when it is ready. Until then `m_shape` is null and paint()
 * draws nothing. A change of colour or direction skips all this and just repaints.
 */
#include "engine/effects/TextColorExt.h"

#include <QMetaProperty>
#include <QPainter>

TextColorExt::TextColorExt(QQuickItem *parent) : PaintedItem(parent)
{
    for (auto changed : {&TextColorExt::directionChanged, &TextColorExt::colorChanged, &TextColorExt::isMidChanged})
        connect(this, changed, this, [this] { update(); });
    // The picture is taken at the zoomed size, so another zoom needs a new one.
    connect(&Design::get(), &Design::zoomChanged, this, &TextColorExt::refresh);
}

void TextColorExt::componentComplete()
{
    PaintedItem::componentComplete();
    if (!parentItem())
        return;
    const QMetaObject *type = parentItem()->metaObject();
    const QMetaMethod slot = staticMetaObject.method(staticMetaObject.indexOfSlot("refresh()"));
    // The parent may be of any type. A property that it lacks comes back invalid, has no notify
    // signal and is passed over.
    for (const char *name : {"width", "height", "text", "font", "radius", "source", "status", "ready"}) {
        const QMetaProperty property = type->property(type->indexOfProperty(name));
        if (property.hasNotifySignal())
            connect(parentItem(), property.notifySignal(), this, slot);
    }
    refresh();
}

void TextColorExt::itemChange(ItemChange change, const ItemChangeData &value)
{
    PaintedItem::itemChange(change, value);
    // updatePolish() gives up while the item is hidden or has no window, so these changes are the
    // moments to try again.
    if ((change == ItemVisibleHasChanged || change == ItemSceneChange) && m_shape.isNull())
        polish();
}

void TextColorExt::refresh()
{
    m_shape = {}; // or the old shape would be part of the picture that is taken
    m_grab.reset();
    update();
    polish();
}

void TextColorExt::updatePolish()
{
    QQuickItem *item = parentItem();
    if (!item || !isVisible() || !window() || !window()->isVisible() || !m_shape.isNull())
        return;
    setSize(item->size());
    const QSize pixels = (size() * Design::get().zoom()).toSize();
    if (pixels.isEmpty())
        return;
    // An item without `lineCount` gives 0 here and counts as one line.
    m_lines = std::max(1, item->property("lineCount").toInt());
    m_grab = item->grabToImage(pixels);
    if (m_grab)
        connect(m_grab.get(), &QQuickItemGrabResult::ready, this, [this] { takeShape(m_grab->image()); });
}

void TextColorExt::takeShape(const QImage &picture)
{
    m_shape = picture.convertToFormat(QImage::Format_Alpha8);
    QRect ink;
    for (int y = 0; y < m_shape.height(); ++y) {
        const uchar *row = m_shape.constScanLine(y);
        for (int x = 0; x < m_shape.width(); ++x)
            if (row[x] && !ink.contains(x, y))
                ink |= QRect(x, y, 1, 1);
    }
    // From picture pixels to item units: if 200 pixels stand for a width of 100, ink from 20 to
    // 120 becomes 10 to 60.
    if (!m_shape.isNull())
        m_ink = QTransform::fromScale(width() / m_shape.width(), height() / m_shape.height()).mapRect(QRectF(ink));
    update();
}

/// From clear, where the item's own colour shows, to `color`.
QLinearGradient TextColorExt::gradient() const
{
    QLinearGradient result(m_ink.bottomLeft(), m_ink.topLeft());
    if (m_isMid) {
        // Three lines in a height of 60, with the ink centred at 30: a line is 20 high and the
        // middle of the first is 30 - 2 * 20 / 2 = 10. The gradient runs from 0 to 10, and
        // reflection repeats it through the other lines.
        const qreal lineHeight = m_lines > 1 ? height() / m_lines : m_ink.height();
        const qreal middle = m_ink.center().y() - (m_lines - 1) * lineHeight / 2;
        result = QLinearGradient(0, middle - lineHeight / 2, 0, middle);
        result.setSpread(QGradient::ReflectSpread);
    } else if (m_direction == Horizontal) {
        result.setFinalStop(m_ink.bottomRight());
    }
    QColor clear = m_color;
    clear.setAlpha(0);
    result.setStops({{0, clear}, {1, m_color}});
    return result;
}

void TextColorExt::paint(QPainter *painter)
{
    if (m_shape.isNull())
        return;
    // The shape has to be there first: SourceIn keeps the gradient in proportion to the alpha
    // already painted.
    painter->drawImage(boundingRect(), m_shape);
    painter->setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter->fillRect(boundingRect(), gradient());
}
