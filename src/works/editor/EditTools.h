#pragma once
#include "engine/Guarded.h"
#include "works/roll/RollGeometry.h"

#include <QPointF>
#include <QtQml/qqmlregistration.h>

/// The editor's tool bar, block panel and key picker, and the fingers on the roll. The rules are those of RollTools.
class EditTools : public GuardedObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("belongs to the editor")
    Q_PROPERTY(Tool toolState READ toolState NOTIFY changed)
    Q_PROPERTY(bool allowsJump READ allowsJump NOTIFY changed)
    Q_PROPERTY(bool hasStretch READ hasStretch NOTIFY changed)
    Q_PROPERTY(QString hint READ hint NOTIFY changed)
    // The selected block
    Q_PROPERTY(bool panelOpen READ isPanelOpen NOTIFY changed)
    Q_PROPERTY(bool isPedal READ isPedal NOTIFY changed)
    Q_PROPERTY(QVariantMap keyShow READ keyShow NOTIFY changed)
    Q_PROPERTY(QString startText READ startText NOTIFY changed)
    Q_PROPERTY(double lengthSeconds READ lengthSeconds NOTIFY changed)
    Q_PROPERTY(QString lengthText READ lengthText NOTIFY changed)
    Q_PROPERTY(int force READ force NOTIFY changed)
    // The key picker
    Q_PROPERTY(int pickedGroup READ pickedGroup NOTIFY changed)
    Q_PROPERTY(int pickedButton READ pickedButton NOTIFY changed)
public:
    using RollTools = game5_Play::RollTools;
    enum Tool { None, Cut, Insert, Move, Shift, Select, PedalLength }; // as RollTools::Tool
    Q_ENUM(Tool)

    EditTools(game5_Play::Roll &roll, QObject *parent);

    /// While the roll runs, it can't be touched.
    void setLocked(bool locked) { m_isLocked = locked; }
    void blink(double dt);

    Q_INVOKABLE void ToolClick(EditTools::Tool model);
    Q_INVOKABLE void montageSure() { apply(&RollTools::montageSure); }
    Q_INVOKABLE void insertKeySelectUp(int Num) { apply(&RollTools::insertKeySelectUp, Num); }
    Q_INVOKABLE void insertKeySelectDown(int Num) { apply(&RollTools::insertKeySelectDown, Num); }
    Q_INVOKABLE bool isOffered(int group, int button) const { return RollTools::isOffered(group, button); }
    Q_INVOKABLE void footboardChengerSure() { apply(&RollTools::footboardChengerSure); }
    Q_INVOKABLE void destoryFootboar() { apply(&RollTools::destoryFootboar); }
    Q_INVOKABLE void diretiomChanger(double seconds) { apply(&RollTools::diretiomChanger, seconds); }
    Q_INVOKABLE void directionAdd(double seconds);
    Q_INVOKABLE void powerChanger(double force) { apply(&RollTools::powerChanger, force); }
    Q_INVOKABLE void powerAdd(int amount) { powerChanger(force() + amount); }
    Q_INVOKABLE void DestroyNote() { apply(&RollTools::DestroyNote); }
    Q_INVOKABLE void noteChengeDontShow() { apply(&RollTools::noteChengeDontShow); }
    Q_INVOKABLE void sMove(double seconds) { apply(&RollTools::sMove, seconds); }

    // From the roll's view; points are measured from its middle.
    void drag(double seconds) { apply(&RollTools::drag, seconds); }
    void Click(game5_Play::RollSpot spot) { apply(&RollTools::Click, spot); }
    void wheel(bool up, QPointF point);
    void beginPinch(double distance) { m_zoom.beginPinch(distance); }
    void pinch(double distance, QPointF middle);

    const RollTools &rules() const { return m_rules; }
    const game5_Play::RollZoom &zoom() const { return m_zoom; }
    bool isSelectionHidden() const { return m_blinkSeconds >= BlinkSeconds; }
    Tool toolState() const { return Tool(m_rules.toolState()); }
    bool allowsJump() const { return m_rules.allowsJump(); }
    bool hasStretch() const { return m_rules.hasStretch(); }
    QString hint() const;
    bool isPanelOpen() const { return m_rules.isPanelOpen(); }
    bool isPedal() const { return selected().isPedal(); }
    /// `letter`, `octave`, `sharp` and `number` of the selected key.
    QVariantMap keyShow() const;
    QString startText() const { return timeText(selected().DGStatrTime / 1000); }
    double lengthSeconds() const { return selected().derection; }
    QString lengthText() const { return timeText(lengthSeconds()); }
    int force() const { return int(selected().power); }
    int pickedGroup() const { return m_rules.pickedGroup(); }
    int pickedButton() const { return m_rules.pickedButton(); }

    /// "01:02:345"
    static QString timeText(double seconds);

signals:
    void changed();
    void blinked();

private:
    static constexpr double BlinkSeconds = 0.5;

    template <class Operation, class... Args> void apply(Operation operation, Args... args)
    {
        if (m_isLocked)
            return;
        (m_rules.*operation)(args...);
        m_blinkSeconds = 0; // what has just been changed is seen
        emit changed();
    }
    game5_Play::Roll::Block selected() const;

    RollTools m_rules;
    game5_Play::RollZoom m_zoom;
    double m_blinkSeconds = 0;
    bool m_isLocked = false;
};
