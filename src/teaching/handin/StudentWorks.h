#pragma once
#include "engine/Statics.h"
#include "lists/PagedList.h"
#include "webapi/HomeworkApi.h"

/// The hand-ins of one homework, twenty at a time. A row's `Content` is what was asked.
struct WorkDataStudent : PagedList<QK::WebAPI::Client::ViewHandIn> {
    explicit WorkDataStudent(SceneScript *owner);
};

/// The correction page "TeachWorkChild": the hand-ins of one homework, and the comment on the selected one.
class StudentWorks : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int homeWorkId MEMBER HomeWorkID NOTIFY homeWorkIdChanged)
    Q_PROPERTY(ListSource *handIns READ handIns CONSTANT)
    Q_PROPERTY(int selectedId READ selectedId NOTIFY selectionChanged) // 0: none, and no comment panel
    Q_PROPERTY(QString selectedName READ selectedName NOTIFY selectionChanged)
    Q_PROPERTY(QString comment READ comment WRITE setComment NOTIFY commentChanged)
    Q_PROPERTY(bool sending READ isSending NOTIFY sendingChanged)
public:
    static constexpr const char *PageName = "TeachWorkChild";

    /// Selects the hand-in of that row in place of any other, or takes its selection back.
    Q_INVOKABLE void OnStateChange(int row);
    /// Opens the run of that row on the staff.
    Q_INVOKABLE void OnDetailPracticeClick(int row);
    Q_INVOKABLE void OnCorrentReturnClick();
    /// Selection and page stay until the answer has come, so that no comment is lost unnoticed.
    Q_INVOKABLE void OnCorrentSumbitClick();
    Q_INVOKABLE void OnReturnClick();

    ListSource *handIns() { return &m_handIns; }
    int selectedId() const { return int(m_selected.Id); }
    QString selectedName() const { return m_selected.NickName; }
    QString comment() const { return s_drafts->value(draftKey(m_selected), m_selected.Comment); }
    void setComment(const QString &text);
    bool isSending() const { return m_isSending; }
    void Awake() override;

signals:
    void homeWorkIdChanged();
    /// While the last selection and its comment still stand: the field takes in what the keyboard still composes.
    void unselecting();
    void selectionChanged();
    void commentChanged();
    void sendingChanged();

private:
    using ViewHandIn = QK::WebAPI::Client::ViewHandIn;
    void select(const ViewHandIn &handIn);
    void unselectIfReplaced();
    int rowOf(qint64 handInId) const;
    void showCorrected(const QK::WebAPI::Client::HomeWorkUser &stored);
    void setSending(bool isSending);

    // Neither a look at another pupil's nor leaving the page loses what was typed. It belongs to the pupil's song, of which a
    // better run may come, and to the comment that it was to replace: it doesn't hide one that another device has stored since.
    static QString draftKey(const ViewHandIn &handIn);
    static inline UserStatic<QHash<QString, QString>> s_drafts;
    int HomeWorkID = 0;
    WorkDataStudent m_handIns{this};
    ViewHandIn m_selected;
    bool m_isSending = false;
};
