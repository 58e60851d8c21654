#include "engine/widgets/PressBase.h"

PressBase::PressBase(QQuickItem *parent) : QQuickItem(parent)
{
    setAcceptedMouseButtons(Qt::LeftButton);
    setAcceptHoverEvents(true);
    hold.setSingleShot(true);
    connect(&hold, &QTimer::timeout, this, [this] {
        longFired = true;
        emit longPressed();
    });
}

bool PressBase::contains(const QPointF &point) const
{
    return QRectF(0, 0, width(), height()).adjusted(-reach, -reach, reach, reach).contains(point);
}

void PressBase::setState(bool nowHeld, bool nowInside)
{
    const bool wasPressed = isPressed(), wasInside = inside;
    held = nowHeld;
    inside = nowInside;
    if (!isPressed())
        hold.stop();
    if (isPressed() != wasPressed)
        emit pressedChanged();
    if (inside == wasInside)
        return;
    emit hoveredChanged();
    if (inside)
        emit entered();
    else
        emit exited();
}

void PressBase::setPoint(QPointF point)
{
    if (last == point)
        return;
    last = point;
    emit pointChanged();
}

void PressBase::mousePressEvent(QMouseEvent *event)
{
    if (busy)
        return;
    setKeepMouseGrab(isSignalConnected(QMetaMethod::fromSignal(&PressBase::dragged)));
    longFired = secondHalf = false;
    setPoint(event->position());
    setState(true, true);
    if (has(&PressBase::longPressed))
        hold.start(int(durationThreshold * 1000));
    emit down();
}

void PressBase::mouseMoveEvent(QMouseEvent *event)
{
    if (!held)
        return;
    setPoint(event->position());
    setState(true, contains(event->position()));
    emit dragged(event->position().x(), event->position().y());
}

void PressBase::mouseReleaseEvent(QMouseEvent *event)
{
    if (!held)
        return;
    const bool on = contains(event->position());
    const bool finger = event->pointerType() == QPointingDevice::PointerType::Finger;
    setState(false, on);
    emit up();
    if (on && !longFired && !(switches && secondHalf))
        emit clicked();
    if (finger) // it doesn't hover
        setState(false, false);
}

void PressBase::mouseDoubleClickEvent(QMouseEvent *event)
{
    event->accept(); // comes on top of the second press, which counts by itself
    secondHalf = true;
}

void PressBase::mouseUngrabEvent()
{
    if (!held)
        return;
    setState(false, false);
    emit up();
}

void PressBase::hoverEnterEvent(QHoverEvent *) { setState(held, true); }

void PressBase::hoverLeaveEvent(QHoverEvent *)
{
    if (!held)
        setState(false, false);
}

void PressBase::keyPressEvent(QKeyEvent *event)
{
    const int key = event->key();
    if (event->isAutoRepeat() || (key != Qt::Key_Space && key != Qt::Key_Return && key != Qt::Key_Enter && key != Qt::Key_Select))
        return event->ignore();
    if (!busy)
        emit clicked();
}

void PressBase::focusInEvent(QFocusEvent *event)
{
    setFocusShown(event->reason() == Qt::TabFocusReason || event->reason() == Qt::BacktabFocusReason);
}

void PressBase::focusOutEvent(QFocusEvent *) { setFocusShown(false); }

void PressBase::setFocusShown(bool on)
{
    if (focusShown == on)
        return;
    focusShown = on;
    emit focusShownChanged();
}
