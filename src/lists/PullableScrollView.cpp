#include "lists/PullableScrollView.h"

void PullableScrollView::OnPointerDown(QPointF pointer)
{
    m_grip = m_position - pointer;
    m_velocity = {};
    m_gliding = false;
    m_glideSeconds = 0;
}

void PullableScrollView::OnDrag(QPointF pointer)
{
    m_velocity = pointer + m_grip - m_position;
    setPosition(pointer + m_grip);
}

void PullableScrollView::setPosition(QPointF position)
{
    if (std::exchange(m_position, position) != position)
        emit positionChanged();
}

void PullableScrollView::Update(double dt)
{
    m_gliding = m_gliding && m_glideSeconds <= SmoothTime;
    if (!m_gliding)
        return;
    setPosition(m_position + m_velocity);
    m_velocity *= 1 - std::min(m_glideSeconds, 1.0);
    m_glideSeconds += dt;
}
