#pragma once
#include "lists/comments/DataSoureComment.h"

/// The song page as a whole: its opening and closing, the favourite button, the ways to video and comments.
/// SongScore, PracticeChooser, SongRanking and OldGrade do the rest.
class SongPage : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title MEMBER m_title CONSTANT)
    Q_PROPERTY(QString level MEMBER m_level CONSTANT)
    Q_PROPERTY(bool hasVideo MEMBER m_hasVideo CONSTANT)
    Q_PROPERTY(bool favourite READ isFavourite NOTIFY favouriteChanged)
    Q_PROPERTY(DataSoureComment *comments READ comments CONSTANT)
public:
    static constexpr const char *NoNetworkText = "网络异常，请重新链接网络后再次尝试";
    static constexpr const char *CheckNetworkText = "请检查网络";

    SongPage();

    Q_INVOKABLE void CollectClick();
    Q_INVOKABLE void PlayVedioClick();

    /// A comment's text, or for an empty one the invitation to write the first.
    Q_INVOKABLE static QString CommentLikeds(const QString &Conent);

    bool isFavourite() const;
    DataSoureComment *comments() const { return m_comments; }

    void Awake() override;
    void onDestroy() override;

signals:
    void favouriteChanged();

private:
    qint64 m_songId;
    QString m_title, m_level;
    bool m_hasVideo;
    DataSoureComment *m_comments;
};
