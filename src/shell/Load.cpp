#include "shell/Load.h"

#include "engine/Device.h"

LoadState::LoadState(QObject *parent) : QObject(parent) {}

QString LoadState::stateName() const
{
    static const QString names[] = {"loading", "ready", "empty", "failed"};
    return names[m_state];
}

void LoadState::change(State state, bool busy, const QString &failure)
{
    m_failure = failure;
    m_state = state;
    m_busy = busy;
    emit changed();
}

bool LoadState::isOffline() { return Device::get().reach() == Device::None; }
