#pragma once
#include "engine/SceneScript.h"

/// The script of Banner: goes on to the next of three items every four seconds.
class TextSlide : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool automatic MEMBER Automatic NOTIFY automaticChanged)
    Q_PROPERTY(int current READ current NOTIFY slid)
public:
    static constexpr int ItemCount = 3;
    /// Shared by all banners: the item that the last slide brought.
    static inline int Index = 0;
    bool Automatic = true;

    int current() const { return m_current; }
    /// A finger is so far right of where it came down. That only chooses the direction of the coming slides.
    Q_INVOKABLE void swiped(qreal dx) { m_backValue = dx > 0 ? -1 : 1; }
    /// 0 or -1 when the next slide goes to the left, 1 when it goes to the right.
    int jugeTouch() const { return m_backValue; }
    void LeftMove() { slide(-1); }
    void RgihtMove() { slide(1); }

    void Update(double dt) override
    {
        if (Automatic && (m_waitedSeconds += dt) > RestSeconds)
            jugeTouch() == 1 ? RgihtMove() : LeftMove();
    }

signals:
    void automaticChanged();
    /// The item `from` leaves to the left (-1) or to the right (1).
    void slid(int from, int direction);

private:
    static constexpr double RestSeconds = 4;
    void slide(int direction)
    {
        m_waitedSeconds = 0;
        Index = (Index + 1) % ItemCount;
        emit slid(std::exchange(m_current, Index), direction);
    }

    int m_current = Index, m_backValue = 0;
    double m_waitedSeconds = 0;
};
