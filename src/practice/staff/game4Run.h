#pragma once
#include "practice/sheet/Sheet.h"
#include "practice/staff/StaffRun.h"

/// The row switcher. Two rows are shown, the playhead's and the next: even ones above, odd ones below, so that a row never
/// moves while it is read. Places are pixels of the page.
class game4Run : public QObject {
    Q_OBJECT
    QML_NAMED_ELEMENT(RowSwitcher)
    QML_UNCREATABLE("a part of UIManger")
    Q_PROPERTY(int upperRow READ upperRow NOTIFY rowsChanged) // -1 for none
    Q_PROPERTY(int lowerRow READ lowerRow NOTIFY rowsChanged)
    Q_PROPERTY(int row READ row NOTIFY rowsChanged)
    Q_PROPERTY(QRectF staves READ staves NOTIFY rowsChanged)
    Q_PROPERTY(qreal playheadX READ playheadX NOTIFY moved)
    Q_PROPERTY(QVariantList loopMasks READ loopMasks NOTIFY masksChanged)
    Q_PROPERTY(QVariantList tempoLabels READ tempoLabels NOTIFY labelsChanged)
    Q_PROPERTY(int labelPixels MEMBER m_labelPixels NOTIFY labelsChanged) // the size of their font
public:
    game4Run(StaffRun &run, Sheet &sheet);

    /// Shows the rows and the place that the playhead is at now.
    void followPlayhead();
    void showLoop() { emit masksChanged(); }
    /// Puts the labels where nothing is played now.
    void placeLabels() { emit labelsChanged(); }
    /// Puts the playhead at the start of the row before or after. False when there is none after; there is always one
    /// before, if only the start of the first.
    bool changeLine(bool isup);
    /// Puts the playhead at the note of its row that is nearest to it; in a row of rests it stays.
    void CycleTimePointPostionChanger() { snapTo(m_row, m_playheadX); }
    void snapTo(int row, qreal x);
    /// Where a measure's first note stands.
    qreal GetStaveFaistNotePostion(int measure) const;

    int row() const { return m_row; }
    int upperRow() const;
    int lowerRow() const;
    /// The shown row whose staves are nearest to this height.
    Q_INVOKABLE int rowAt(qreal y) const;
    /// Of the playhead's row.
    QRectF staves() const { return m_sheet.stavesRect(m_row); }
    qreal playheadX() const { return m_playheadX; }
    /// A rectangle for each shown row that the loop touches.
    QVariantList loopMasks() const;
    /// {rect, text} for each shown measure whose tempo was measured. The rectangle is that of the characters.
    QVariantList tempoLabels() const;

signals:
    void rowsChanged();
    void moved();
    void masksChanged();
    void labelsChanged();

private:
    int nextRow() const { return m_row + 1 < m_sheet.rowCount() ? m_row + 1 : -1; }
    qreal xOf(int row, double time) const { return m_sheet.xAt(row, m_run.positionAt(time)); }

    StaffRun &m_run;
    Sheet &m_sheet;
    int m_row = 0, m_labelPixels = 40;
    qreal m_playheadX = 0;
    std::vector<base::Subscription> m_subscriptions;
};
