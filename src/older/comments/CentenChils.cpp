#include "older/comments/CentenChils.h"

#include "engine/Pages.h"
#include "older/comments/CeatComment.h"

static const PageEntry centenChilsPage{"CentenChils", "Older/CentenChilsPage"};

void CentenChils::OnLiveClick()
{
    m_liked = !m_liked;
    IndexSum += m_liked ? 1 : -1;
    emit liveChanged();
}

void CentenChils::OnCommentClick()
{
    CreateID = m_work.Id;
    Pages::get().open(CeatComment::PageName);
}
