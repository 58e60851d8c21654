#include "older/comments/CeatComment.h"

#include "engine/Device.h"
#include "engine/Pages.h"
#include "older/comments/CentenChils.h"
#include "older/comments/EditoIntance.h"
#include "shell/EditorPages.h"

static const PageEntry ceatCommentPage{CeatComment::PageName, "Older/CeatCommentPage"};

void CeatComment::Awake()
{
    keep(EditoIntance::removed.subscribe([this](const QString &sheet, const QString &id) {
        const int row = CreateCommentData.indexOf(
            [&](const ReviewData &comment) { return comment.rev_id == id && EditoIntance::isOwn(comment); });
        if (sheet == Sheet && row >= 0)
            CreateCommentData.RemoveData(row);
    }));
    if (Device::get().reach() != Device::None)
        return CreateCommentData.Init({});
    EditorPages::showNoNetwork(0.25);
    auto fetch = [work = *CentenChils::CreateID](int) {
        auto comments = ExcelAccess::SelectMenuTableCreate(Sheet);
        comments.removeIf([work](const ReviewData &comment) { return comment.rev_TypeID != work; });
        return Fetched<QList<ReviewData>>(comments);
    };
    CreateCommentData.start({.fetch = fetch, .needsNetwork = false});
}
