#pragma once
#include "lists/comments/DataSoureComment.h"

#include <QPointer>

/// Deletes one of the user's own comments: a long press brings the menu (page "CommentRemove"), the menu the question
/// (page "removeCommentPage"). Both are about the comment that was pressed last.
class CommentRemove : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool deleting MEMBER m_deleting NOTIFY deletingChanged)
public:
    static constexpr const char *PageName = "CommentRemove", *QuestionName = "removeCommentPage";

    /// The long press.
    static void offerFor(DataSoureComment *comments, qint64 commentId);
    /// The menu's "delete".
    Q_INVOKABLE static void OnRemoveCommClick();
    Q_INVOKABLE void OnSureClick();
    Q_INVOKABLE static void OnRefuseClick();

signals:
    void deletingChanged();

private:
    static inline QPointer<DataSoureComment> s_comments;
    static inline qint64 s_commentId = 0;
    bool m_deleting = false;
};
