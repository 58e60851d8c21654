#pragma once
#include "lists/PagedList.h"
#include "teaching/subscriptions/MysubMessage.h"

/// My subscriptions, the page "mySubscriptionPage": a pupil's running subscriptions, then the applications.
class mySubsircebe : public SceneScript {
    Q_OBJECT
    QML_NAMED_ELEMENT(MySubsircebe)
    Q_PROPERTY(ListSource *rows READ rows CONSTANT)
    Q_PROPERTY(MysubMessage *dialog MEMBER m_dialog NOTIFY dialogChanged)
public:
    static constexpr const char *PageName = "mySubscriptionPage";

    /// The button of a row.
    Q_INVOKABLE void OnRemoveClick(int index);
    Q_INVOKABLE static void OnReturnClick();

    ListSource *rows() { return &m_rows; }
    void Awake() override;
    void Update(double) override;

signals:
    void dialogChanged();

private:
    using Items = QList<MySubsircebeData>;
    void show(const Items &items);
    void greet(bool fetchedWell);

    Load<Items> m_load{this};
    PagedList<MySubsure> m_rows{this};
    MysubMessage *m_dialog = nullptr;
};
