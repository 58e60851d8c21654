#include "account/UserPage.h"

#include "account/AppTasks.h"
#include "account/UserRecords.h"
#include "engine/Pages.h"
#include "shell/EditorPages.h"

static constexpr const char *LoadTask = "user page";
static constexpr double PatienceSeconds = 10;

void UserPage::open(const User &user)
{
    AllUserData = user;
    isRefresh = true;
    EditorPages::basicShow();
}

// Not a task of `tapped`: hidden meanwhile, it would take the answer on the way back, and open the page minutes after the tap.
void UserPage::open(SceneScript *tapped, qint64 userId, std::function<void()> opened)
{
    const auto isAwaited = [tapped = QPointer(tapped), tappedOn = QPointer(Pages::get().top())] {
        return tapped && tapped->isShown() && Pages::get().top() == tappedOn;
    };
    appTasks().runTask(LoadTask, PatienceSeconds, UserRecords::userWork(userId), [opened, isAwaited](auto user) {
        if (!isAwaited())
            return;
        if (!user || !user->value)
            return EditorPages::OnProtmptPageShow(user ? user->failure : Texts::LoadFailed);
        open(*user->value);
        if (opened && Pages::get().isOpen(PageName))
            opened();
    });
    EditorPages::sayWhile(tapped, Texts::Loading, [isAwaited] { return isAwaited() && appTasks().isTaskRunning(LoadTask); });
}
