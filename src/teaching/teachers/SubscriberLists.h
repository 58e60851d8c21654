#pragma once
#include "lists/PagedList.h"
#include "teaching/teachers/PersonalAuthentication.h"

/// The page "xueyuanguanli": the pupils whose subscriptions with the user are running.
class SubscribedStudents : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListSource *students READ students CONSTANT)
public:
    static constexpr const char *PageName = "xueyuanguanli";

    /// "12天"
    Q_INVOKABLE static QString EndTime(const QDateTime &expires);
    Q_INVOKABLE static void OnCloseStudentManger();

    ListSource *students() { return &m_students; }
    void Awake() override;

private:
    PagedList<QK::WebAPI::Client::ViewSubscribe> m_students{this};
};

/// The rows of the application list: all that wait, without what the rows have no use for.
struct DataSubscribeMess : PagedList<QK::WebAPI::Client::ViewSubscribeLog> {
    explicit DataSubscribeMess(SceneScript *owner);
};

/// The page "ApplyPage": the applications that wait for the user's answer.
class StudentApplications : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListSource *applications READ applications CONSTANT)
    Q_PROPERTY(QVariantList answering READ answering NOTIFY answeringChanged) // the ids whose answers are on their way
public:
    static constexpr const char *PageName = "ApplyPage";

    /// An answer has ended, well or not, perhaps after its page was closed.
    static inline base::Event<> answered;

    Q_INVOKABLE void Accpt(qint64 id) { answer(id, true); }
    Q_INVOKABLE void Refuse(qint64 id) { answer(id, false); }
    Q_INVOKABLE static QString Duation(int duration);
    Q_INVOKABLE static void OnCloesSubscribeMess();

    ListSource *applications() { return &m_applications; }
    QVariantList answering() const { return m_answering; }
    void Awake() override;

signals:
    void answeringChanged();

private:
    void answer(qint64 id, bool accepted);
    void remove(qint64 id);

    DataSubscribeMess m_applications{this};
    QVariantList m_answering;
};
