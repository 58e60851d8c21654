#include "social/sharing/SharedWorks.h"

#include "account/UserSession.h"
#include "base/Debugger.h"
#include "base/Files.h"
#include "social/bubbles/ChatFiles.h"
#include "social/sharing/WorkPackage.h"
#include "works/editor/Drafts.h"
#include "works/player/Playing.h"

void SharedWorks::listen(const im::Message &message)
{
    constexpr double DownloadPatienceSeconds = 600;
    // Not among the downloaded works, and not under the work's id: two people's drafts can have the same one.
    const QString folder = UserSession::LocalAllPaths + "/ChatWorks/"
                           + QString::fromStdString(base::safeName((message.sender.id + u'-' + message.clientId).toStdString()));
    const QString title = message.sender.nickName + "的钢琴作品"; // its own is inside the package
    Playing::Init(title, DownloadPatienceSeconds, [folder, element = message.element]() -> AutoPlayer::Keys {
        const auto dropDownload = qScopeGuard([&] { ChatFiles::forget(element.url); });
        auto zipFile = [&] { return element.url.isEmpty() ? element.localPath : ChatFiles::fetch(element.url); };
        try {
            return Drafts::keysOf(WorkPackage::unpack(folder, element.name, zipFile).CreativeCenter).value();
        } catch (const std::exception &error) {
            Debugger::Log(std::string("a shared work can't be opened: ") + error.what());
            return {};
        }
    });
}
