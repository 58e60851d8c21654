#pragma once
#include "engine/Statics.h"
#include "lists/PagedList.h"
#include "older/creations/CreationData.h"

struct DataSoureCreat : PagedList<CreationData> {
    explicit DataSoureCreat(SceneScript *owner)
        : PagedList(owner, {.firstWindow = All, .id = [](const CreationData &work) { return work.cre_ID; }})
    {}
};

/// An early page of the user's own works, to which nothing leads. Its works can be marked, but publishing sends nothing.
class CretionCentron : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListSource *works READ works CONSTANT)
    Q_PROPERTY(Mode mode MEMBER m_mode NOTIFY changed)
    Q_PROPERTY(QList<int> marked MEMBER m_marked NOTIFY changed)
public:
    enum Mode { Browsing, Publishing, Deleting };
    Q_ENUM(Mode)

    /// The question before a deletion has been answered.
    static inline Flag isRemoves;

    void Awake() override;
    void Update(double) override;

    Q_INVOKABLE void PushCreation();
    Q_INVOKABLE void OnPulishSureClick();
    Q_INVOKABLE void RemoveCreation() { setMode(m_mode == Browsing ? Deleting : Browsing); }
    Q_INVOKABLE void AddCreation();
    Q_INVOKABLE void mark(int id, bool on);
    /// Asks before it deletes the work.
    Q_INVOKABLE void remove(int id, const QString &name);

    ListSource *works() { return &m_works; }

signals:
    void changed();

private:
    void load(bool afterEditor);
    void setMode(Mode mode);

    DataSoureCreat m_works{this};
    Mode m_mode = Browsing;
    QList<int> m_marked;
};
