#pragma once
#include "engine/PaintedItem.h"
#include "works/editor/game5Uimanger.h"

#include <QPointer>

/// The piano roll, with its keyboard at the left edge. One painted item, whose cost goes by what is seen and not by the
/// work's length.
class RollView : public PaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(game5Uimanger *editor READ editor WRITE setEditor NOTIFY editorChanged)
    /// Where the time pointer stands, as a share of the width.
    Q_PROPERTY(double pointerShare MEMBER m_pointerShare NOTIFY pointerShareChanged)
public:
    explicit RollView(QQuickItem *parent = nullptr);

    game5Uimanger *editor() const { return m_editor; }
    void setEditor(game5Uimanger *editor);
    game5_Play::RollGeometry geometry() const;

    void paint(QPainter *painter) override;

signals:
    void editorChanged();
    void pointerShareChanged();

private:
    QPointer<game5Uimanger> m_editor;
    double m_pointerShare = 0.5;
};
