#include "engine/widgets/PictureBase.h"

#include "engine/Design.h"

#include <QQuickWindow>
#include <QSGImageNode>

PictureBase::PictureBase(QQuickItem *parent) : QQuickItem(parent)
{
    setFlag(ItemHasContents);
    connect(&Design::get(), &Design::zoomChanged, this, &QQuickItem::polish);
    connect(&Pictures::get(), &Pictures::forgotten, this, [this](const QString &address) {
        if (address == m_from && !m_look.size.isEmpty())
            load();
    });
}

void PictureBase::setAddress(const QString &address)
{
    if (m_from == address)
        return;
    m_from = address;
    m_look.size = {}; // what is shown belongs to the old one
    m_wait.reset();
    polish();
    emit addressChanged();
}

void PictureBase::setRadius(qreal radius)
{
    if (m_corner == radius)
        return;
    m_corner = radius;
    polish();
    emit radiusChanged();
}

void PictureBase::setFill(Fill fill)
{
    if (this->fill() == fill)
        return;
    m_look.fill = PictureLook::Fill(fill);
    m_look.size = {};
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
    const PictureLook wanted{(size() * zoom).toSize(), qRound(m_corner * zoom), m_look.fill};
    if (wanted == m_look)
        return;
    const bool other = m_look.size.isEmpty(); // else only the size changes: the old picture serves until then
    m_look = wanted;
    m_wait.reset();
    if (m_from.isEmpty() || m_look.size.isEmpty())
        return show({});
    const QImage ready = Pictures::get().find(m_from, m_look);
    if (other || !ready.isNull())
        show(ready);
    if (ready.isNull())
        load();
}

void PictureBase::load()
{
    m_wait = Pictures::get().load(m_from, m_look, [this](const QImage &picture) { show(picture); });
}

void PictureBase::show(const QImage &picture)
{
    const bool was = isReady();
    m_image = picture;
    m_fresh = true;
    update();
    if (isReady() != was)
        emit readyChanged();
}

QSGNode *PictureBase::updatePaintNode(QSGNode *old, UpdatePaintNodeData *)
{
    auto *node = static_cast<QSGImageNode *>(old);
    if (m_image.isNull()) {
        delete node;
        return nullptr;
    }
    if (!node) {
        node = window()->createImageNode();
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
        m_fresh = true;
    }
    if (m_fresh)
        node->setTexture(window()->createTextureFromImage(m_image));
    m_fresh = false;
    QSize box = size().toSize();
    if (fill() == Fit)
        box = m_image.size().scaled(box, Qt::KeepAspectRatio);
    node->setRect(qRound((width() - box.width()) / 2), qRound((height() - box.height()) / 2), box.width(), box.height());
    return node;
}
