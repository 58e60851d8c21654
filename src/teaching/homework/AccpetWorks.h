#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"
#include "teaching/homework/WorkTexts.h"

/// The received-homework view ("WorkReceiveUI"): all that a card says. Only one from the open list can be started.
class AccpetWorks : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(WorkTexts texts READ texts NOTIFY textsChanged)
    Q_PROPERTY(QString kind READ kind CONSTANT)
    Q_PROPERTY(bool hasSong READ hasSong CONSTANT)
    Q_PROPERTY(bool canStart READ canStart CONSTANT)
    Q_PROPERTY(QVariantList terms READ terms CONSTANT) // each with a `name` and a `value`
public:
    static constexpr const char *PageName = "WorkReceiveUI";

    /// Shows the card of a chat bubble.
    static void Init(const ToolBox::Work &card);
    static void openFromList(const WorkData &work) { open(work, FromList); }

    Q_INVOKABLE static void OnReturnClick();
    Q_INVOKABLE static void OnWorkTypeSumbit() { OnReturnClick(); }
    Q_INVOKABLE void OnStartPracticeClcik();

    WorkTexts texts() const;
    QString kind() const { return m_work.kind(); }
    bool hasSong() const { return m_work.workID != 0; }
    bool canStart() const { return m_origin == FromList; }
    QVariantList terms() const;

    void Awake() override;

signals:
    void textsChanged();

private:
    enum Origin { Unknown, FromChat, FromList };
    static void open(const WorkData &work, Origin origin);

    // What the next view is to show. Each view is made anew, so nothing stays of the card before.
    static inline SceneStatic<WorkData> s_next;
    static inline SceneStatic<Origin> WorkTypeNumber{Unknown};
    WorkData m_work = s_next.take();
    const Origin m_origin = WorkTypeNumber.take();
};
