#include "works/player/DownVideo.h"

#include "base/Debugger.h"
#include "engine/Device.h"
#include "shell/EditorPages.h"
#include "webapi/HttpApi.h"
#include "works/player/DownloadedWorks.h"

#include <QDir>

using QK::WebAPI::Client::HttpApi;

void DownVideo::offer(bool isLocal)
{
    setState(isLocal ? Downloaded : m_row.CreativeCenter.VideoUrl.isEmpty() ? Unavailable : Offered);
}

void DownVideo::OnDownVideo()
{
    if (m_state != Offered)
        return;
    setProgress(0);
    setState(Downloading);
    on(HttpApi::videoProgress, [this](const QString &address, double percent) {
        if (address == m_row.CreativeCenter.VideoUrl)
            setProgress(percent);
    });
    auto work = [row = m_row, folder = DownloadedWorks::folder()] { return DownloadedWorks::download(folder, row); };
    runTask("download", HttpApi::LongestDownloadSeconds, work, [this](auto record) {
        dropSubscriptions();
        setState(record ? Downloaded : Offered);
        EditorPages::OnProtmptPageShow(record ? "视频下载完成" : "视频下载失败");
        if (record)
            DownloadedWorks::added(**record);
    });
}

void DownVideo::DownOrLoadVideo(const QString &videoURL)
{
    auto work = [videoURL, folder = Device::get().dataFolder().section("Android", 0, 0) + "/Video"] {
        const QString path = folder + "/LowVideo.mp4";
        if (!QFile::exists(path))
            Debugger::Log(QDir().mkpath(folder) && HttpApi::DownFile(videoURL, path) ? "The request is successful"
                                                                                     : "The request failed");
    };
    runTask("low video", HttpApi::LongestDownloadSeconds, work, [](auto) {});
}

void DownVideo::setState(State state)
{
    m_state = state;
    emit stateChanged();
}

void DownVideo::setProgress(double percent)
{
    Pross = percent;
    emit progressChanged();
}
