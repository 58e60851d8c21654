#pragma once
#include "lists/PagedList.h"

/// The page "SampleLists", which shows the kinds of list on rows from a pretended server.
class SampleLists : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListSource *paged READ paged CONSTANT)
    Q_PROPERTY(ListSource *held READ held CONSTANT)
    Q_PROPERTY(bool serverFails READ serverFails WRITE setServerFails NOTIFY serverFailsChanged)
public:
    struct Sample {
        int IDS = 0;
        qint64 Id = 0;
        QString Title;
        QK_FIELDS(IDS, Id, Title)
    };
    static QList<Sample> samples(int first, int count);

    ListSource *paged() { return &m_paged; }
    ListSource *held() { return &m_held; }
    bool serverFails() const { return *m_serverFails; }
    void setServerFails(bool fails);

    void Awake() override;

signals:
    void serverFailsChanged();

private:
    PagedList<Sample> m_paged{this, {.firstWindow = 20, .step = 20}};
    PagedList<Sample> m_held{this, {.firstWindow = 20}};
    std::shared_ptr<std::atomic<bool>> m_serverFails = std::make_shared<std::atomic<bool>>(false);
};
