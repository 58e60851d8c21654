#pragma once
#include "base/Event.h"
#include "live/rtc/Cloud.h"

namespace rtc {

enum class ResolutionMode { Landscape = 0, Portrait = 1 };
struct VideoEncParam {
    int videoResolution = 108; ///< a row of DataManager::GetBitrateInfo
    ResolutionMode resMode = ResolutionMode::Portrait;
    unsigned videoFps = 15, videoBitrate = 600, minVideoBitrate = 200; ///< bitrates in kbit/s
    bool enableAdjustRes = false;
};

enum class QosPreference { Smooth = 1, Clear = 2 };
enum class QosControl { Client = 0, Server = 1 };
struct NetworkQosParam {
    QosPreference preference = QosPreference::Smooth;
    QosControl controlMode = QosControl::Client;
};

struct VideoResBitrateTable {
    int defaultBitrate, minBitrate, maxBitrate; ///< kbit/s
};

}

/// Holds the settings of the video service. It only announces changes: the encoder keeps its own (docs/video.md). Main thread.
class DataManager {
public:
    static DataManager &GetInstance();
    static constexpr int Resolution640x480 = 62;

    rtc::Role roleType() const { return m_roleType; }
    void setRoleType(rtc::Role role);
    rtc::VideoEncParam videoEncParam() const { return m_videoEncParam; }
    void setVideoEncParam(const rtc::VideoEncParam &param);
    rtc::NetworkQosParam qosParams() const { return m_qosParams; }
    void setQosParams(const rtc::NetworkQosParam &params);
    /// The settings of classes and calls: 640 x 480 at 15 frames a second, at the present bitrate if that suits them.
    void useLiveEncoding();
    void ResetLocalAVFlag() { captureVideo = muteLocalVideo = captureAudio = muteLocalAudio = false; }

    /// Throws std::out_of_range for a resolution without a row.
    static rtc::VideoResBitrateTable GetBitrateInfo(int resolution);
    static QString GetUserID();
    static void SetUserID(const QString &userID);
    static QString GetRoomID();
    static void SetRoomID(const QString &roomID);
    /// Digits; the same for the same length.
    static QString GetRandomString(int length);

    rtc::Scene appScene = rtc::Scene::VideoCall;
    bool captureVideo = false, muteLocalVideo = false, captureAudio = false, muteLocalAudio = false;
    base::Event<> DoRoleChange, DoVideoEncParamChange, DoQosParamChange;

private:
    rtc::Role m_roleType = rtc::Role::Anchor;
    rtc::VideoEncParam m_videoEncParam;
    rtc::NetworkQosParam m_qosParams;
};
