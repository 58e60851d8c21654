#pragma once
#include "engine/widgets/Pictures.h"

#include <QQuickItem>

/// Shows a picture of Pictures in the item's exact size. Base of Picture.qml, which adds what is seen until then.
class PictureBase : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString address READ address WRITE setAddress NOTIFY addressChanged)
    Q_PROPERTY(qreal radius READ radius WRITE setRadius NOTIFY radiusChanged)
    Q_PROPERTY(Fill fill READ fill WRITE setFill NOTIFY fillChanged)
    Q_PROPERTY(bool ready READ isReady NOTIFY readyChanged)
public:
    enum Fill { Crop = PictureLook::Crop, Fit = PictureLook::Fit, Stretch = PictureLook::Stretch };
    Q_ENUM(Fill)

    explicit PictureBase(QQuickItem *parent = nullptr);

    QString address() const { return m_from; }
    void setAddress(const QString &address);
    qreal radius() const { return m_corner; }
    void setRadius(qreal radius);
    Fill fill() const { return Fill(m_look.fill); }
    void setFill(Fill fill);
    bool isReady() const { return !m_image.isNull(); }

signals:
    void addressChanged();
    void radiusChanged();
    void fillChanged();
    void readyChanged();

protected:
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void updatePolish() override;
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;

private:
    void load();
    void show(const QImage &picture);
    QString m_from;
    qreal m_corner = 0;
    PictureLook m_look;
    QImage m_image;
    bool m_fresh = false;
    Pictures::Wait m_wait;
};
