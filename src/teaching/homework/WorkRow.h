#pragma once
#include "teaching/homework/WorkTexts.h"

#include <QColor>

/// The script of a row of the homework page: its record as texts, and whether its note is unfolded.
class WorkRow : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant work READ work WRITE SetItemData NOTIFY workChanged) // a WorkData
    Q_PROPERTY(WorkTexts texts READ texts NOTIFY workChanged)
    Q_PROPERTY(bool expanded READ isExpanded NOTIFY expandedChanged)
public:
    QVariant work() const { return QVariant::fromValue(m_work); }
    void SetItemData(const QVariant &work);
    WorkTexts texts() const { return m_texts; }
    bool isExpanded() const { return m_expanded; }
    Q_INVOKABLE void OnViewDetailsClick() { setExpanded(!m_expanded); }

    /// The badge's colour for the levels 1 to 4; else transparent.
    Q_INVOKABLE static QColor MusicLevel(int level);
    Q_INVOKABLE static QString levelLabel(int level);

signals:
    void workChanged();
    void expandedChanged();

protected:
    WorkData m_work;

private:
    void setExpanded(bool expanded);
    WorkTexts m_texts;
    bool m_expanded = false;
};

/// The row of an open homework, which also starts it and leads to its card.
class Singpractices : public WorkRow {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void OnStartPracticeClick();
    Q_INVOKABLE void DetailPage();
};
