#pragma once
#include "engine/Stacking.h"

/// Answers the back key or back swipe for the item it is declared in: `BackHandler { onBack: script.leave() }`.
/// Of all enabled ones whose item is shown, the one that lies on top gets it.
class BackHandler : public StackedObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool enabled MEMBER m_enabled NOTIFY enabledChanged)
public:
    explicit BackHandler(QObject *parent = nullptr);
    ~BackHandler() override;

    /// The user wants to go back. False when nobody answers.
    static bool goBack();

signals:
    void back();
    void enabledChanged();

private:
    bool m_enabled = true;
};

/// Finds the swipe that means "back": from the left edge, over more than a third of the width and nearly level. It
/// is answered when the finger lifts. All in pixels of the screen.
class BackSwipe {
public:
    /// For one frame: a swipe has come that no BackHandler has answered.
    static inline bool unanswered = false;

    void press(QPointF at) { m_from = at; }
    bool release(QPointF at, QSizeF screen);

private:
    QPointF m_from{1e9, 0};
};
