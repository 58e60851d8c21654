#pragma once
#include <QImage>
#include <QQuickItem>

/// A video view: the bare pictures of one user of the room, or of the own camera. VideoView adds a ground and a spinner.
class videoOneManger : public QQuickItem {
    Q_OBJECT
    QML_NAMED_ELEMENT(VideoOneManger)
    /// Whose pictures; "" is the own camera.
    Q_PROPERTY(QString userId READ UserID WRITE setUserID NOTIFY userChanged)
    /// False: the view is free and shows nothing.
    Q_PROPERTY(bool active READ isUpdataVideoFrame WRITE setUpdataVideoFrame NOTIFY activeChanged)
    /// Fills the view and cuts off the rest of the picture, instead of fitting all of it in.
    Q_PROPERTY(bool fill READ fills WRITE setFills NOTIFY fillChanged)
    Q_PROPERTY(bool hasPicture READ hasPicture NOTIFY hasPictureChanged)
public:
    explicit videoOneManger(QQuickItem *parent = nullptr);

    void SetForUser(const QString &userID);
    /// Frees the view.
    void ReStar();

    QString UserID() const { return m_userId; }
    void setUserID(const QString &userId);
    bool isUpdataVideoFrame() const { return m_active; }
    void setUpdataVideoFrame(bool active);
    bool fills() const { return m_fills; }
    void setFills(bool fills);
    bool hasPicture() const { return !m_frame.isNull(); }
    QImage frame() const { return m_frame; }

signals:
    void userChanged();
    void activeChanged();
    void fillChanged();
    void hasPictureChanged();

protected:
    QSGNode *updatePaintNode(QSGNode *node, UpdatePaintNodeData *) override;

private:
    void takeFrame();

    QString m_userId;
    bool m_active = true, m_fills = false;
    QImage m_frame;
};
