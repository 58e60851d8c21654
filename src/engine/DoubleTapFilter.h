#pragma once
#include <QObject>
#include <QPointF>
#include <QPointer>

class QPointerEvent;
class QQuickItem;
class QQuickWindow;

/// The second half of a double tap is for what the first half met. When that has gone or moved away, because the tap
/// closed it, changed the tab or removed its row, the second half meets nothing, and not what lies there now.
/// Page, Sheet and Modal themselves keep it from what comes to lie above.
/// With Qt 6.8 it also lets a press through to the rows of a list that only counts as moving.
class DoubleTapFilter : public QObject {
public:
    /// Lives as long as the window.
    explicit DoubleTapFilter(QQuickWindow *window);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool isForSomethingGone(const QPointerEvent &press) const;

    QPointer<QQuickItem> m_tapped;
    QPointF m_point;
    quint64 m_endMs = 0; // of the double tap that may have begun; 0 when the last tap met nothing
    bool m_dropping = false;
};
