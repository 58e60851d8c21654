#pragma once
#include "lists/comments/DataSoureComment.h"
#include "works/detail/WorkMarks.h"
#include "works/player/ViewedWork.h"
#include "works/player/WorkAuthor.h"

/// The detail of a published work, opened from a tile of my creations: its video without the piano, like, collect and
/// comments. It begins under the player, and loads when that has gone: so it shows what was changed there.
class Game5Creative : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title READ title NOTIFY workChanged)
    Q_PROPERTY(QString poster READ poster NOTIFY workChanged)
    Q_PROPERTY(LoadState *load READ load CONSTANT) // of the full record, which names the video
    Q_PROPERTY(VideoPlayer *video READ video CONSTANT)
    Q_PROPERTY(WorkAuthor *author READ author CONSTANT)
    Q_PROPERTY(WorkMarks *marks READ marks CONSTANT)
    Q_PROPERTY(DataSoureComment *comments READ comments CONSTANT)
public:
    static constexpr const char *PageName = "Game5Creative";

    /// A tap on the tile of a public work: opens its detail, and the player on top of that. Of another user's work it
    /// needs only Id, UserId and what a list shows.
    static void open(const QK::WebAPI::Client::CreativeCenter &work);
    Q_INVOKABLE static void ReturnClick();

    Game5Creative();

    /// A tap on the video; after a failure it tries again.
    Q_INVOKABLE void playOrPause();

    QString title() const { return m_row.CreativeCenter.HeadLine; }
    QString poster() const { return m_row.CreativeCenter.PosterImg; }
    LoadState *load() { return &m_load; }
    VideoPlayer *video() { return &m_video; }
    WorkAuthor *author() const { return m_author; }
    WorkMarks *marks() const { return m_marks; }
    DataSoureComment *comments() const { return m_comments; }

    void Awake() override;
    void Update(double) override;
    void onDestroy() override { m_video.setAddress({}); }

signals:
    void workChanged();

private:
    void Init();
    void showWork(const ViewedWork &work);

    SquareItems m_row;
    bool m_isFilled = false;
    Load<ViewedWork> m_load{this};
    VideoPlayer m_video;
    WorkAuthor *m_author;
    WorkMarks *m_marks;
    DataSoureComment *m_comments;
};
