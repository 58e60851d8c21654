#pragma once
#include "works/creations/CreateCollect.h"
#include "works/creations/MarkedWorks.h"

/// The collections tab of my creations: it keeps LoadContent::CollectAllData, the two blocks and the full grid in step
/// with the user's favourite songs and collected works.
class MyCollections : public GuardedObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("part of my creations")
    Q_PROPERTY(CreateCollect *songs READ songs CONSTANT)
    Q_PROPERTY(CreateCollect *works READ works CONSTANT)
    Q_PROPERTY(bool empty READ isEmpty NOTIFY emptyChanged)
    Q_PROPERTY(ListSource *all READ all CONSTANT)
    Q_PROPERTY(QString allTitle MEMBER m_allTitle NOTIFY allOpened)
    Q_PROPERTY(bool allOfWorks MEMBER m_allOfWorks NOTIFY allOpened)
public:
    explicit MyCollections(SceneScript *owner);

    /// When the tab is chosen. Until then nothing is loaded.
    void load();
    void reloadWorks();
    /// Forgets everything: another user has come.
    void reset();
    /// Closes the full grid.
    Q_INVOKABLE void ReturnAll();

    CreateCollect *songs() { return &CollectMusic; }
    CreateCollect *works() { return &CollectCreate; }
    ListSource *all() { return &m_all; }
    bool isEmpty();

signals:
    void emptyChanged();
    void allOpened();
    void allClosed();

private:
    void rebuild();
    void openAll(const QString &title);

    CreateCollect CollectMusic, CollectCreate;
    DataSoureTui m_all;
    Load<MarkedWorks::Listed> m_worksLoad;
    MarkedWorks::Works m_works;
    QString m_allTitle;
    bool m_allOfWorks = false, m_loaded = false;
    std::vector<base::Subscription> m_subscriptions;
};
