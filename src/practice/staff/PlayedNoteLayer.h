#pragma once
#include "practice/sheet/Sheet.h"
#include "practice/staff/StaffRun.h"

/// Shows a performance on the sheet. While the pupil plays, the page stays calm: a right key turns its note green
/// and gives it a force digit, and a wrong one is written in red. In detail, every key is written over the paled score
/// where it fell and with the value that it was held for.
class PlayedNoteLayer : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("a part of UIManger")
    /// Which hand practises: 0 both, 1 the right, 2 the left. A saved result keeps those of its run.
    Q_PROPERTY(int hands MEMBER m_hands NOTIFY handsChanged)
    Q_PROPERTY(QColor rightColour MEMBER RightColour CONSTANT)
    Q_PROPERTY(QColor wrongColour MEMBER WrongColour CONSTANT)
    Q_PROPERTY(QColor missedColour MEMBER MissedColour CONSTANT)
public:
    // Brighter than the theme's signals: they must be told from ink at arm's length.
    static constexpr QColor RightColour{0x14, 0x96, 0x4a}, WrongColour{0xdc, 0x26, 0x3c}, MissedColour{0xe0, 0x92, 0x10};

    PlayedNoteLayer(StaffRun &run, Sheet &sheet);

    void setDetailed(bool isDetailed);
    /// Takes the hands of the settings, unless those of the notes that are shown hold. Notes that are put there at once
    /// tell them themselves.
    void followHands(bool areNotesNew = false);
    /// The notes of a saved result in place of the played ones.
    void showSaved(const QString &playedNoteText);
    bool showsSaved() const { return m_showsSaved; }
    /// A sheet like this one, in detail, that later runs don't change.
    std::unique_ptr<Sheet> snapshot() const;

signals:
    void handsChanged();

private:
    void markFilledIn();
    void place(PlayedNote &note) const;
    void makeRoomFor(int index) const;
    void drawAll(Sheet &sheet, bool isDetailed) const;
    void drawMark(Sheet &sheet, int note, bool isDetailed) const;
    void drawNote(Sheet &sheet, int index, bool isDetailed) const;
    bool isNoteTime(double time) const;
    double positionOf(const PlayedNote &note, bool isDetailed) const;
    score::NoteType shapeOf(const PlayedNote &note, bool isDetailed) const;
    bool hasRoomForCaption(int index) const;
    int headOf(const PlayedNote &note) const;

    StaffRun &m_run;
    Sheet &m_sheet;
    int m_hands = timePointeMove::BothHands;
    bool m_isDetailed = false, m_showsSaved = false, m_isLoadingSaved = false;
    std::vector<base::Subscription> m_subscriptions;
};
