#pragma once
#include "engine/SceneScript.h"

/// An explanation in five steps, on the page of this name. The guide has taken its place.
class PanelButton : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int step MEMBER m_step NOTIFY stepChanged)
public:
    /// The next step.
    Q_INVOKABLE void TiaoClick();
    /// Shows the third step, and doesn't count it as taken.
    Q_INVOKABLE void KStarClick() { show(2); }
    Q_INVOKABLE void RepeatClick();

signals:
    void stepChanged();

private:
    void show(int step);
    int num = 0, m_step = 0;
};
