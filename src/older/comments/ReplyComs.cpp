/*
 * Runs the page of one comment and its replies for works and songs, with kind() supplying the
 * sheet, the handed-over comment and the notice time of each. Awake() takes the comment and
 * settles its like state, and addReplies() changes the list at once and the sheet later in a task.
 * A deletion confirmed in the panel comes back through EditoIntance::removed.
 */
#include "older/comments/ReplyComs.h"

#include "engine/Device.h"
#include "engine/Pages.h"
#include "older/comments/CommentRows.h"
#include "older/comments/EditoIntance.h"
#include "shell/EditorPages.h"
#include "works/detail/CollectData.h"

static const PageEntry replyComsPage{ReplyComs::PageName, "Older/ReplyComsPage"};
static const PageEntry replyToCommentPage{"ReplyToComment", "Older/ReplyToCommentPage"};

const ReplyComs::Kind &ReplyComs::kind() const
{
    static const Kind ofWork{"Sheet13", CreatPrefab::CreatePerson, 1.25}, ofSong{"Sheet12", CommentChildData, 0.25};
    return m_ofSong ? ofSong : ofWork;
}

void ReplyComs::Awake()
{
    keep(EditoIntance::removed.subscribe([this](const QString &sheet, const QString &id) {
        const int row = CreateComToComAll.indexOf([&](const ReplyComData &reply) { return QString::number(reply.ID) == id; });
        // An equal id in another sheet is another entry, so the sheet has to match too.
        if (sheet == kind().sheet && row >= 0)
            CreateComToComAll.RemoveData(row);
    }));
    CreateComToComAll.Init({});
    ReviewData comment = kind().comment.take();
    const bool liked = m_ofSong ? comment.rev_GiveUser == "1" : CollectData::has(CollectData::Like, comment.rev_id.toLongLong());
    // Whatever the record held, the state is now "0" or "1", so toggleLike() can act on it.
    comment.rev_GiveUser = liked ? "1" : "0";
    show(comment, comment.rev_HeadPath);
    if (Device::get().reach() == Device::None)
        EditorPages::showNoNetwork(0.25);
}

void ReplyComs::OnGiveAlikeClick()
{
    if (Device::get().reach() == Device::None)
        EditorPages::showNoNetwork(kind().noticeSeconds);
    else
        toggleLike();
    if (m_ofSong)
        GiveSet(m_comment);
}

void ReplyComs::addReplies(const QList<ReplyComData> &replies)
{
    auto all = CreateComToComAll.backing();
    for (const ReplyComData &reply : replies) {
        // Equal likes don't count as more: likes of 1, 3 and 3 added in this order to an empty
        // list end up as 3, 1, 3.
        const bool isMostLiked = std::ranges::all_of(all, [&](const auto &other) { return reply.liked > other.liked; });
        all.insert(isMostLiked ? 0 : all.size(), reply);
    }
    CreateComToComAll.Init(all);
    auto store = [path = ExcelAccess::path(), sheet = sheet(), replies] {
        ExcelHelper::ChangeExcel(path, [&](Excels &book) {
            for (const ReplyComData &reply : replies) {
                // A reply added again replaces its row, which moves to the end of the sheet.
                if (auto *table = book.Find(sheet))
                    table->DeleteRows(1, QString::number(reply.ID));
                ExcelAccess::AddRow(book, sheet, reply);
            }
        });
    };
    runWrite("older comments", 10, store, [](auto) {});
}
