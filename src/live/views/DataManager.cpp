#include "live/views/DataManager.h"

#include "engine/Preferences.h"

#include <map>
#include <random>

DataManager &DataManager::GetInstance()
{
    static DataManager sharedInstance;
    return sharedInstance;
}

void DataManager::setRoleType(rtc::Role role)
{
    m_roleType = role;
    DoRoleChange();
}

void DataManager::setVideoEncParam(const rtc::VideoEncParam &param)
{
    m_videoEncParam = param;
    DoVideoEncParamChange();
}

void DataManager::setQosParams(const rtc::NetworkQosParam &params)
{
    m_qosParams = params;
    DoQosParamChange();
}

void DataManager::useLiveEncoding()
{
    const auto row = GetBitrateInfo(Resolution640x480);
    const int bitrate = int(m_videoEncParam.videoBitrate);
    const bool suits = bitrate >= row.minBitrate && bitrate <= row.maxBitrate;
    setVideoEncParam({.videoResolution = Resolution640x480,
                      .resMode = rtc::ResolutionMode::Landscape,
                      .videoFps = 15,
                      .videoBitrate = unsigned(suits ? bitrate : row.defaultBitrate),
                      .minVideoBitrate = unsigned(row.minBitrate),
                      .enableAdjustRes = m_videoEncParam.enableAdjustRes});
}

rtc::VideoResBitrateTable DataManager::GetBitrateInfo(int resolution)
{
    static const std::map<int, rtc::VideoResBitrateTable> mVideoResBitrateDict{
        {1, {150, 40, 200}},       // 120 x 120
        {3, {250, 40, 300}},       // 160 x 160
        {5, {300, 100, 400}},      // 270 x 270
        {7, {500, 200, 1000}},     // 480 x 480
        {50, {150, 40, 200}},      // 160 x 120
        {52, {200, 80, 300}},      // 240 x 180
        {54, {200, 100, 300}},     // 280 x 210
        {56, {400, 100, 400}},     // 320 x 240
        {58, {400, 200, 800}},     // 400 x 300
        {60, {500, 200, 800}},     // 480 x 360
        {62, {700, 250, 1000}},    // 640 x 480
        {64, {1000, 200, 1600}},   // 960 x 720
        {104, {300, 80, 300}},     // 320 x 180
        {106, {400, 200, 800}},    // 480 x 270
        {108, {600, 200, 1000}},   // 640 x 360
        {110, {900, 400, 1600}},   // 960 x 540
        {112, {1250, 500, 2000}},  // 1280 x 720
        {114, {2000, 1000, 3000}}, // 1920 x 1080
    };
    return mVideoResBitrateDict.at(resolution);
}

QString DataManager::GetUserID() { return Preferences::text("UserID", GetRandomString(8)); }
void DataManager::SetUserID(const QString &userID) { Preferences::set("UserID", userID); }
QString DataManager::GetRoomID() { return Preferences::text("RoomID", "1222222"); }
void DataManager::SetRoomID(const QString &roomID) { Preferences::set("RoomID", roomID); }

QString DataManager::GetRandomString(int length)
{
    std::mt19937 random(length);
    QString digits;
    while (digits.size() < length)
        digits += QString::number(random() % 10);
    return digits;
}
