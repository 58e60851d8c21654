#pragma once
#include <QObject>
#include <QPointer>

class QWindow;

/// Keeps the input method's candidates at the cursor in a zoomed window. A field reports a cursor one pixel wide;
/// zoomed out, that rounds to an empty rectangle, which input methods ignore. This widens it.
class CandidateAnchor : public QObject {
public:
    /// Lives as long as the window.
    explicit CandidateAnchor(QWindow *window);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QPointer<QObject> m_field;
};
