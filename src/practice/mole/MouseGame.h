#pragma once
#include "engine/SceneScript.h"

/// The page of the home screen that leads into whack-a-mole.
class MouseGame : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(double noticeAlpha READ noticeAlpha NOTIFY noticeAlphaChanged)
public:
    static constexpr const char *PageName = "MouseGame";

    /// Opens the game's start screen.
    Q_INVOKABLE void MoseClick();
    /// Shows the notice for parents, which then fades away.
    Q_INVOKABLE void ParentalControl() { setNoticeAlpha(0.908); }
    Q_INVOKABLE void OnCloes();

    /// 0 while the notice is hidden.
    double noticeAlpha() const { return m_noticeAlpha; }

    void Update(double dt) override;

signals:
    void noticeAlphaChanged();

private:
    void setNoticeAlpha(double alpha);

    double m_noticeAlpha = 0;
};
