#pragma once
#include "engine/Device.h"
#include "engine/SceneScript.h"

/// Sets Android's status bar when its page is made: `AppStatusBar { states: AppStatusBar.Hidden }`. Qt can only show or
/// hide the bar, by leaving or entering full screen, so the three visible states look alike, and it can't dim the bar,
/// which `statusBar: false` asks for.
class AppStatusBar : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool statusBar MEMBER m_statusBar)
    Q_PROPERTY(State states MEMBER m_state)
public:
    enum State { NotSet, Visible, VisibleOverContent, TranslucentOverContent, Hidden };
    Q_ENUM(State)

    void Awake() override
    {
        if (Device::get().kind() == Device::Android && m_state != NotSet)
            Device::get().setFullScreen(m_state == Hidden);
    }

private:
    bool m_statusBar = true;
    State m_state = TranslucentOverContent;
};
