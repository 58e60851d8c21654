#include "social/voice/ChatAudio.h"

#include "engine/Pages.h"
#include "social/bubbles/ChatFiles.h"
#include "social/viewers/BigImageShow.h"
#include "webapi/HttpApi.h"
#include "works/player/Playing.h"

#include <QFile>

using QK::WebAPI::Client::HttpApi;

static constexpr const char *VoiceDownload = "voice";

ChatAudio::ChatAudio()
{
    s_instance = this;
    setAlwaysTicks(true);
    // A call, a video or the camera must not be talked over; a picture may well be what the voice explains.
    connect(&Pages::get(), &Pages::opened, this, [this](const QString &page) {
        if (page != BigImageShow::PageName)
            end(Silent);
    });
}

ChatAudio::~ChatAudio() { s_instance = nullptr; }

void ChatAudio::stopAny()
{
    if (s_instance)
        s_instance->end(Silent);
}

void ChatAudio::AudioPlay(const QString &key, const im::Element &voice)
{
    const bool plays = key == m_key && (m_state == Loading || m_state == Sounding);
    m_key = key;
    m_url = voice.url;
    end(plays ? Silent : Loading);
    if (plays)
        return;
    Playing::pause();
    if (QFile::exists(voice.localPath))
        return playFile(voice.localPath);
    runTask(
        VoiceDownload, HttpApi::LongestDownloadSeconds, [url = m_url] { return ChatFiles::fetch(url); },
        [this](auto path) { path && !path->isEmpty() ? playFile(*path) : end(Failed); });
}

void ChatAudio::playFile(const QString &path)
{
    m_playback = std::make_unique<Playback>(Playback::Source{path, {}, true}, 0,
                                            [this](const Playback::Status &status, const QImage &) { follow(status); });
    m_playback->setPaused(false);
}

void ChatAudio::follow(const Playback::Status &status)
{
    if (status.failed) {
        ChatFiles::forget(m_url);
        return end(Failed);
    }
    if (!status.started)
        return;
    if (status.atEnd)
        return end(Silent);
    if (std::exchange(m_state, Sounding) != Sounding)
        emit stateChanged();
    m_progress = status.durationSeconds > 0 ? status.positionSeconds / status.durationSeconds : 0;
    emit progressChanged();
}

void ChatAudio::end(State state)
{
    cancelTask(VoiceDownload);
    m_playback.reset();
    m_state = state;
    m_progress = 0;
    emit stateChanged();
    emit progressChanged();
}
