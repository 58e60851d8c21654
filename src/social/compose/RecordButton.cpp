#include "social/compose/RecordButton.h"

void RecordButton::press()
{
    if (m_phase == Up)
        enter(Down);
}

void RecordButton::release()
{
    if (m_phase == Down)
        enter(m_phaseSeconds > pressDurtion ? Up : Tapped);
    else if (m_phase == Held) {
        enter(Up);
        emit holdEnded();
    }
}

void RecordButton::advance(double dt)
{
    m_phaseSeconds += dt;
    if (m_phase == Tapped && m_phaseSeconds >= LeadInSeconds) {
        enter(Up);
        emit tapped();
    } else if (m_phase == Down && m_phaseSeconds > pressDurtion + LeadInSeconds) {
        enter(Held);
        emit holdBegan();
    } else if (m_phase == Held)
        m_phaseSeconds < MaxRecordingTime ? emit progressChanged() : release();
}

void RecordButton::enter(Phase phase)
{
    m_phase = phase;
    m_phaseSeconds = 0;
    emit phaseChanged();
    emit progressChanged();
}
