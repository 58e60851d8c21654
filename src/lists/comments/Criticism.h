#pragma once
#include "engine/Statics.h"
#include "lists/comments/DataSoureComment.h"
#include "webapi/ExcelAccess.h"

/// Writes a comment and posts it.
class Criticism : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(DataSoureComment *comments MEMBER m_comments NOTIFY commentsChanged REQUIRED)
    Q_PROPERTY(QString draft MEMBER m_draft NOTIFY draftChanged)
    Q_PROPERTY(bool sending READ isSending NOTIFY sendingChanged)
    /// Else a comment with white space is refused like an empty one.
    Q_PROPERTY(bool takesSpaces MEMBER m_takesSpaces NOTIFY takesSpacesChanged)
public:
    /// The draft is emptied only when the server has taken it.
    Q_INVOKABLE void OnSubmitClick();
    bool isSending() const { return m_sending; }

    /// Despite its name: true for a text that isn't empty and has no white space.
    static bool isNUllString(const QString &objString);
    /// Has a Chinese character.
    static bool isChinese(const QString &c);
    /// Only ASCII letters and digits.
    static bool isEnglishString(const QString &objString);
    /// Shortened to about the width of 13 Chinese characters.
    static QString Acdecide(const QString &strs);

    /// For comments of the workbook, which no page shows: adds one to `review`, at the top when it has more likes than `Max`
    /// or `NewData` was raised.
    void CommentGet(const ReviewData &data) { review.insert(NewData.take() || data.rev_liked > Max ? 0 : review.size(), data); }
    QList<ReviewData> review;
    static inline SceneStatic<int> Max;
    static inline Flag NewData;

signals:
    void commentsChanged();
    void draftChanged();
    void sendingChanged();
    void takesSpacesChanged();
    /// The comment is in the list now.
    void posted();

private:
    void setSending(bool sending);
    void showPosted(const QString &draft, const QK::WebAPI::Client::ViewComment &comment);

    DataSoureComment *m_comments = nullptr;
    QString m_draft;
    bool m_sending = false, m_takesSpaces = false;
};
