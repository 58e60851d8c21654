#pragma once
#include <QObject>

/// Gives what a pen does on as a mouse's doing. Qt tells an item that a list has taken a mouse from it, but not a pen: the row
/// would stay pressed. And a pen's second press in one place counts as a double click however late it comes.
class PenFilter : public QObject {
public:
    explicit PenFilter(QObject *window);
    bool eventFilter(QObject *window, QEvent *event) override;

private:
    quint64 m_pressMs = 0;
    bool m_isSecondHalf = false;
};
