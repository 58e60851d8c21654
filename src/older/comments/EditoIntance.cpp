/*
 * Deletes one of the user's own comments or replies after a question. WarnPageShow() opens the
 * panel with the sheet and the id, OnSureClick() deletes the row in a write task that works on
 * copies of both, and `removed` then tells the pages that list the row. The panel closes whether
 * the deletion worked or not.
 */
#include "older/comments/EditoIntance.h"

#include "account/SeverLoad.h"
#include "engine/Pages.h"
#include "shell/EditorPages.h"

static const PageEntry editoIntancePage{"EditoIntance", "Older/CommentQuestion", Pages::Panel};

bool EditoIntance::isOwn(const ReviewData &comment) { return comment.rev_userid == QString::number(SeverLoad::PianoUser.Id); }

void EditoIntance::WarnPageShow(const QString &sheet, const ReviewData &comment)
{
    if (isOwn(comment))
        Pages::get().open("EditoIntance", {{"sheet", sheet}, {"commentId", comment.rev_id}});
    else
        EditorPages::IntentShow("该条评论不是您的评论", 0.5);
}

void EditoIntance::WarnPageHide() { Pages::get().close("EditoIntance"); }

void EditoIntance::OnSureClick()
{
    // The user's id is looked at too, so that an id that isn't unique deletes nobody else's comment.
    auto work = [path = ExcelAccess::path(), sheet = m_sheet, id = m_commentId, user = QString::number(SeverLoad::PianoUser.Id)] {
        ExcelHelper::ChangeExcel(path, [&](Excels &book) {
            auto *table = book.Find(sheet);
            // Row 1 holds the headings. The first row with this id and user ends the search, so at
            // most one goes.
            for (int row = 2; table && row <= table->NumberOfRows(); ++row)
                if (table->GetValue(row, 1) == id && table->GetValue(row, 6) == user)
                    return table->DeleteRow(row);
        });
    };
    m_deleting = true;
    emit deletingChanged();
    runWrite("older comments", 10, work, [this](auto result) {
        if (result)
            removed(m_sheet, m_commentId);
        else
            EditorPages::OnProtmptPageShow("删除失败，请重试");
        WarnPageHide();
    });
}
