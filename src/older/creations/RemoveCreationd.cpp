/*
 * Answers the question whether a work is deleted. Both answers end in OnRequseClick(), which tells
 * the older page to leave its delete mode and closes the panel; a confirmed deletion gets there
 * only after the write has succeeded.
 */
#include "older/creations/RemoveCreationd.h"

#include "account/SeverLoad.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "older/creations/CretionCentron.h"
#include "shell/EditorPages.h"
#include "works/editor/Drafts.h"

static const PageEntry removeCreationPage{"RemoveCreationPage", "Older/RemoveCreationPage", Pages::Panel};

void RemoveCreationd::OnSureClick()
{
    // Without an id above 0 there is nothing to delete, and confirming acts like cancelling.
    if (!hasWork())
        return OnRequseClick();
    if (Device::get().reach() == Device::None)
        return EditorPages::showNoNetwork();
    setDeleting(true);
    auto remove = [workbook = ExcelAccess::path(), folder = Drafts(SeverLoad::LocalAllPaths).folder(), id = m_id] {
        CreationData::remove(workbook, folder, id);
        Debugger::Log("本地已修改");
    };
    runWrite("older works", 15, remove, [this](auto done) {
        setDeleting(false);
        // The panel stays open, so the user can try again or cancel.
        if (!done)
            return EditorPages::OnProtmptPageShow("删除失败，请重试");
        Debugger::Log("删除成功");
        OnRequseClick();
    });
}

void RemoveCreationd::OnRequseClick()
{
    CretionCentron::isRemoves = true;
    EditorPages::ReCreationHide();
}

void RemoveCreationd::setDeleting(bool deleting)
{
    m_deleting = deleting;
    emit deletingChanged();
}
