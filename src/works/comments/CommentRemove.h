#pragma once
#include "works/comments/DataSoureComment.h"

/// Deletes one of the user's own comments: a long press brings a menu, the menu a question.
class CommentRemove : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(DataSoureComment *comments MEMBER m_comments NOTIFY commentsChanged REQUIRED)
    Q_PROPERTY(Step step READ step NOTIFY stepChanged)
public:
    enum Step { Idle, Asking, Deleting };
    Q_ENUM(Step)

    /// The menu's "delete", for the comment that was pressed.
    Q_INVOKABLE void OnRemoveCommClick(qint64 commentId);
    Q_INVOKABLE void OnSureClick();
    Q_INVOKABLE void OnRefuseClick() { setStep(Idle); }
    Step step() const { return m_step; }

signals:
    void commentsChanged();
    void stepChanged();

private:
    void setStep(Step step);

    DataSoureComment *m_comments = nullptr;
    Step m_step = Idle;
    qint64 m_commentId = 0;
};
