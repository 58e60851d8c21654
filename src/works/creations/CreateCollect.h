#pragma once
#include "engine/Statics.h"
#include "lists/PagedList.h"
#include "works/creations/CollectAll.h"

/// One block of the collections tab: the first four collected works, or songs.
class CreateCollect : public GuardedObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("the collections tab has its two")
    Q_PROPERTY(QString title READ NameTitle CONSTANT)
    Q_PROPERTY(bool ofWorks READ isOfWorks CONSTANT)
    Q_PROPERTY(ListSource *tiles READ tiles CONSTANT)
public:
    enum Kind { NotChosen = 0, Works = 1, Songs = 2 };
    static constexpr int TilesPerRow = 4;

    /// The kind that the full grid shows.
    static inline UserStatic<int> ID;

    CreateCollect(SceneScript *owner, Kind kind);

    /// Each takes the entries of its kind from all collections.
    void SetItemMusic(const QList<CollectAll> &music);
    void SetItemCreate(const QList<CollectAll> &create);
    /// Opens the full grid of this block's kind.
    Q_INVOKABLE void OnAllDataClick();

    QString NameTitle() const { return isOfWorks() ? "创作" : "曲谱"; }
    bool isOfWorks() const { return m_kind == Works; }
    ListSource *tiles() { return &m_tiles; }

signals:
    void allWanted(const QString &title);

private:
    Kind m_kind;
    PagedList<CollectAll> m_tiles;
};

/// The rows of the full grid: the collections of the kind in CreateCollect::ID, or all while none is chosen.
struct DataSoureTui : PagedList<CollectAll> {
    explicit DataSoureTui(SceneScript *owner);
};
