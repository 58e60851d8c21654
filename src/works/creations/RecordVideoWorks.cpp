#include "works/creations/RecordVideoWorks.h"

#include "engine/Device.h"
#include "engine/Pages.h"
#include "shell/EditorPages.h"
#include "works/creations/CreationPosters.h"

static const PageEntry createWorkPage{RecordVideoWorks::PageName, "Works/CreateWorkPage"};

void RecordVideoWorks::AddCreation()
{
    if (Device::get().reach() == Device::None)
        return EditorPages::OnProtmptPageShow("网络异常");
    CreationPosters::edit(std::nullopt);
}
