#pragma once
#include "lists/PagedList.h"
#include "webapi/HomeworkApi.h"

/// The page "TeachWork": a teacher's homework that has hand-ins, in three tabs.
class TeachWork : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(Tab tab READ tab WRITE setTab NOTIFY tabChanged)
    Q_PROPERTY(ListSource *homework READ homework CONSTANT)
public:
    enum Tab { Uncorrected = 1, Corrected, History };
    Q_ENUM(Tab)

    explicit TeachWork(QObject *parent = nullptr);

    void NoCorrentWoke() { setTab(Uncorrected); }
    void CorrentWoke() { setTab(Corrected); }
    void CorrentHistoryWoke() { setTab(History); }
    /// Opens the correction page for a row.
    Q_INVOKABLE void WorkChild(int row);

    Tab tab() const { return PulishState; }
    void setTab(Tab tab);
    ListSource *homework() { return &m_homework; }
    void Awake() override;

signals:
    void tabChanged();

private:
    bool isInTab(const QK::WebAPI::Client::ViewHomeWork &homework) const;

    Tab PulishState = Uncorrected;
    PagedList<QK::WebAPI::Client::ViewHomeWork> m_homework;
};
