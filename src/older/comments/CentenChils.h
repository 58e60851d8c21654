#pragma once
#include "engine/Statics.h"
#include "works/square/CreatRank.h"

/// The older like and comment buttons of a work, here of the one last chosen in the square (page "CentenChils"). The like is
/// neither stored nor sent.
class CentenChils : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString cover READ cover CONSTANT)
    Q_PROPERTY(int comments READ comments CONSTANT)
    Q_PROPERTY(int likes MEMBER IndexSum NOTIFY liveChanged)
    Q_PROPERTY(bool liked MEMBER m_liked NOTIFY liveChanged)
public:
    static inline UserStatic<qint64> CreateID; ///< the work whose comments are shown

    Q_INVOKABLE void OnLiveClick();
    Q_INVOKABLE void OnCommentClick();

    QString title() const { return m_work.HeadLine; }
    QString cover() const { return m_work.PosterImg; }
    int comments() const { return m_work.CommentCount; }

signals:
    void liveChanged();

private:
    const QK::WebAPI::Client::CreativeCenter m_work = CreatRank::SquaresData->CreativeCenter;
    int IndexSum = m_work.Like;
    bool m_liked = false;
};
