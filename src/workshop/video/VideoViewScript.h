#pragma once
#include "engine/SceneScript.h"

/// The test page "VideoViewScript": switches a video view of the own camera on and off.
class VideoViewScript : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool enabled READ isEnabled NOTIFY enabledChanged)
public:
    Q_INVOKABLE void setEnabled(bool enabled);
    bool isEnabled() const { return m_enabled; }
    void onDestroy() override { setEnabled(false); }

signals:
    void enabledChanged();

private:
    bool m_enabled = false;
};
