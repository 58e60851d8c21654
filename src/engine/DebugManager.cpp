#include "engine/DebugManager.h"

#include "base/Debugger.h"

#include <QJSEngine>

DebugManager &DebugManager::get()
{
    static DebugManager *manager = new DebugManager;
    return *manager;
}

DebugManager *DebugManager::create(QQmlEngine *, QJSEngine *)
{
    QJSEngine::setObjectOwnership(&get(), QJSEngine::CppOwnership);
    return &get();
}

void DebugManager::Switch()
{
    DebugInfo = !DebugInfo;
    if (DebugInfo) {
        ++DebugCount;
        Debugger::clear();
        Debugger::Log(std::to_string(DebugCount));
        get().m_buttons = true;
    }
    emit get().changed();
}

void DebugManager::setButtonsShown(bool on)
{
    m_buttons = on;
    emit changed();
}

void DebugManager::showError()
{
    DebugInfo = !DebugInfo;
    emit changed();
}

void DebugManager::clear()
{
    Debugger::clear();
    refresh();
}

bool DebugManager::refresh()
{
    const unsigned now = Debugger::revision();
    if (now == m_seen)
        return false;
    m_seen = now;
    emit linesChanged();
    return true;
}

QStringList DebugManager::lines() const
{
    QStringList texts;
    for (auto &line : Debugger::lines())
        texts += QString::fromStdString(line);
    return texts;
}
