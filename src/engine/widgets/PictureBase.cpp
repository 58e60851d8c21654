#include "engine/widgets/PictureBase.h"

#include "engine/Design.h"

#include <QQuickWindow>
#include <QSGImageNode>

PictureBase::PictureBase(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    connect(&Design::get(), &Design::zoomChanged, this, &QQuickItem::polish);
    connect(&Pictures::get(), &Pictures::forgotten, this, [this](const QString &address) {
        if (address == from && !look.size.isEmpty())
            load();
    });
}

void PictureBase::setAddress(const QString &address)
{
    if (from == address)
        return;
    from = address;
    look.size = {}; // what is shown belongs to the old one
    wait.reset();
    polish();
    emit addressChanged();
}

void PictureBase::setRadius(qreal radius)
{
    if (corner == radius)
        return;
    corner = radius;
    polish();
    emit radiusChanged();
}

void PictureBase::setFill(Fill fill)
{
    if (this->fill() == fill)
        return;
    look.fill = PictureLook::Fill(fill);
    look.size = {};
    polish();
    emit fillChanged();
}

void PictureBase::geometryChange(const QRectF &now, const QRectF &before)
{
    QQuickItem::geometryChange(now, before);
    if (now.size() != before.size()) {
        polish();
        update();
    }
}

void PictureBase::updatePolish()
{
    const qreal zoom = Design::get().zoom(); // a picture that is shrunk only when it is drawn loses its thin lines
    const PictureLook wanted{(size() * zoom).toSize(), qRound(corner * zoom), look.fill};
    if (wanted == look)
        return;
    const bool other = look.size.isEmpty(); // else only the size changes: the old picture serves until then
    look = wanted;
    wait.reset();
    if (from.isEmpty() || look.size.isEmpty())
        return show({});
    const QImage ready = Pictures::get().find(from, look);
    if (other || !ready.isNull())
        show(ready);
    if (ready.isNull())
        load();
}

void PictureBase::load()
{
    wait = Pictures::get().load(from, look, [this](const QImage &picture) { show(picture); });
}

void PictureBase::show(const QImage &picture)
{
    const bool was = isReady();
    image = picture;
    fresh = true;
    update();
    if (isReady() != was)
        emit readyChanged();
}

QSGNode *PictureBase::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    auto *node = static_cast<QSGImageNode *>(old);
    if (image.isNull()) {
        delete node;
        return nullptr;
    }
    if (!node) {
        node = window()->createImageNode();
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
        fresh = true;
    }
    if (fresh)
        node->setTexture(window()->createTextureFromImage(image));
    fresh = false;
    QSize box = size().toSize();
    if (fill() == Fit)
        box = image.size().scaled(box, Qt::KeepAspectRatio);
    node->setRect(qRound((width() - box.width()) / 2), qRound((height() - box.height()) / 2), box.width(), box.height());
    return node;
}
