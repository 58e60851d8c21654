#pragma once
#include "engine/Statics.h"
#include "lists/PagedList.h"
#include "older/comments/OlderComment.h"
#include "older/comments/ReplyComData.h"

struct DataComToCom : PagedList<ReplyComData> {
    explicit DataComToCom(SceneScript *owner)
        : PagedList(owner, {.firstWindow = All, .step = All, .id = [](const ReplyComData &reply) { return reply.ID; }})
    {}
};

/// One comment with its replies: on a work (page "ReplyComs") or on a song (page "ReplyToComment", which nothing opens).
class ReplyComs : public OlderComment {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool ofSong MEMBER m_ofSong)
    Q_PROPERTY(ListSource *replies READ replies CONSTANT)
    Q_PROPERTY(QString sheet READ sheet CONSTANT)
public:
    static constexpr const char *PageName = "ReplyComs";

    static inline UserStatic<ReviewData> CommentChildData; ///< the comment that the song's page shows when it opens
    /// The like of a comment on a song has changed: for a list that shows it too. None does at present.
    static inline base::Event<const ReviewData &> GiveSet;

    void Awake() override;
    Q_INVOKABLE void OnGiveAlikeClick();
    /// Shows replies, those with more likes than all before them at the top, and stores them. Nothing supplies any yet.
    void addReplies(const QList<ReplyComData> &replies);

    ListSource *replies() { return &CreateComToComAll; }
    QString sheet() const { return kind().sheet; }

private:
    struct Kind {
        const char *sheet;
        UserStatic<ReviewData> &comment;
        double noticeSeconds; ///< of the notice that a like needs a network
    };
    const Kind &kind() const;

    bool m_ofSong = false;
    DataComToCom CreateComToComAll{this};
};
