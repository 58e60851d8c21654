#include "engine/PenFilter.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QPointingDevice>
#include <QStyleHints>

#include <utility>

PenFilter::PenFilter(QObject *window) : QObject(window) { window->installEventFilter(this); }

bool PenFilter::eventFilter(QObject *window, QEvent *event)
{
    const auto *pen = dynamic_cast<QMouseEvent *>(event);
    if (!pen || pen->deviceType() != QInputDevice::DeviceType::Stylus)
        return false;
    if (pen->type() == QEvent::MouseButtonPress)
        m_isSecondHalf = pen->timestamp() - std::exchange(m_pressMs, pen->timestamp())
                         < quint64(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    if (pen->type() == QEvent::MouseButtonDblClick && !m_isSecondHalf)
        return true;

    static const QPointingDevice mouse("pen", 0, QInputDevice::DeviceType::Mouse, QPointingDevice::PointerType::Pen,
                                       QInputDevice::Capability::Position, 1, 1);
    QMouseEvent given(pen->type(), pen->position(), pen->globalPosition(), pen->button(), pen->buttons(), pen->modifiers(),
                      &mouse);
    given.setTimestamp(pen->timestamp());
    QCoreApplication::sendEvent(window, &given);
    return true;
}
