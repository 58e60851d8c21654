/*
 * Writes the choices of the settings page into DataManager and reads them back from there, so this
 * object holds no copy that could differ. A change to the encoding or the quality fetches the
 * whole set, alters what was chosen and stores the set again, which leaves the other values as
 * they were. The drop-downs work with positions in the tables below, not with the values
 * themselves.
 */
#include "older/liveroom/LiveVideoSettings.h"

#include "live/views/DataManager.h"

namespace {
struct Resolution {
    int row; // of DataManager::GetBitrateInfo
    const char *name;
};
// The position here is the drop-down's value, so a new entry in the middle shifts the later ones,
// including the default that Awake chooses by number.
constexpr Resolution Resolutions[] = {
    {1, "120 × 120"},   {3, "160 × 160"},   {5, "270 × 270"},   {7, "480 × 480"},   {50, "160 × 120"},   {52, "240 × 180"},
    {54, "280 × 210"},  {56, "320 × 240"},  {58, "400 × 300"},  {60, "480 × 360"},  {62, "640 × 480"},   {64, "960 × 720"},
    {104, "320 × 180"}, {106, "480 × 270"}, {108, "640 × 360"}, {110, "960 × 540"}, {112, "1280 × 720"}, {114, "1920 × 1080"}};
constexpr unsigned Rates[] = {15, 20, 24};

template <class Change> void changeEncoding(Change change)
{
    auto encoding = DataManager::GetInstance().videoEncParam();
    change(encoding);
    DataManager::GetInstance().setVideoEncParam(encoding);
}
template <class Change> void changeQuality(Change change)
{
    auto quality = DataManager::GetInstance().qosParams();
    change(quality);
    DataManager::GetInstance().setQosParams(quality);
}
}

// Starts with 640 × 360, 15 frames per second, portrait and a bitrate of 550, replacing what
// DataManager held. The bitrate comes last because choosing a resolution may put the default of
// its row in its place.
void LiveVideoSettings::Awake()
{
    ResolutionDropDownValueChanged(14);
    FpsDropDownValueChanged(0);
    DirectionDropDownValueChanged(1);
    BitrateSliderValueChanged(550);
}

void LiveVideoSettings::ResolutionDropDownValueChanged(int value)
{
    // A position outside the table changes nothing, such as the -1 of a list without a choice.
    if (value < 0 || value >= int(std::size(Resolutions)))
        return;
    changeEncoding([value](auto &encoding) {
        const int row = Resolutions[value].row;
        const auto table = DataManager::GetBitrateInfo(row);
        const int present = int(encoding.videoBitrate);
        encoding.videoResolution = row;
        encoding.minVideoBitrate = unsigned(table.minBitrate);
        // The present bitrate survives when the new resolution allows it. If a row allowed 400 to
        // 1600, 550 would stay and 300 would give way to the row's default.
        if (present < table.minBitrate || present > table.maxBitrate)
            encoding.videoBitrate = unsigned(table.defaultBitrate);
    });
    emit changed();
}

void LiveVideoSettings::FpsDropDownValueChanged(int value)
{
    if (value < 0 || value >= int(std::size(Rates)))
        return;
    changeEncoding([value](auto &encoding) { encoding.videoFps = Rates[value]; });
    emit changed();
}

void LiveVideoSettings::DirectionDropDownValueChanged(int value)
{
    if (value == 0 || value == 1)
        changeEncoding([](auto &encoding) { encoding.resMode = rtc::ResolutionMode::Portrait; });
}

void LiveVideoSettings::BitrateSliderValueChanged(double value)
{
    // A negative number cannot be converted to unsigned, so it becomes 0 first. Fractions are cut
    // off: 550.9 gives 550.
    changeEncoding([value](auto &encoding) { encoding.videoBitrate = unsigned(std::max(0.0, value)); });
    emit changed();
}

void LiveVideoSettings::SceneVideoCallToggleValueChanged(bool value)
{
    DataManager::GetInstance().appScene = value ? rtc::Scene::VideoCall : rtc::Scene::Live;
}

void LiveVideoSettings::RoleAnchorToggleValueChanged(bool value)
{
    DataManager::GetInstance().setRoleType(value ? rtc::Role::Anchor : rtc::Role::Audience);
}

void LiveVideoSettings::PreferSmoothToggleValueChanged(bool value)
{
    // Switching this off leaves the preference as it is.
    if (value)
        changeQuality([](auto &quality) { quality.preference = rtc::QosPreference::Smooth; });
}

void LiveVideoSettings::PreferClearToggleValueChanged(bool)
{
    changeQuality([](auto &quality) { quality.preference = rtc::QosPreference::Clear; });
}

void LiveVideoSettings::CtrlClientToggleValueChanged(bool)
{
    changeQuality([](auto &quality) { quality.controlMode = rtc::QosControl::Client; });
}

void LiveVideoSettings::CtrlServerToggleValueChanged(bool)
{
    changeQuality([](auto &quality) { quality.controlMode = rtc::QosControl::Server; });
}

// The names come in the table's order, so the position of a name is what
// ResolutionDropDownValueChanged expects. They hold the sign ×, which is not ASCII, hence the
// reading as UTF-8.
QStringList LiveVideoSettings::resolutions()
{
    QStringList names;
    for (const auto &resolution : Resolutions)
        names += QString::fromUtf8(resolution.name);
    return names;
}

// Turns the stored row back into a position: row 108 gives 14. A row that the table lacks gives
// 18, one past the last entry, which the setter would ignore.
int LiveVideoSettings::resolution() const
{
    const int row = DataManager::GetInstance().videoEncParam().videoResolution;
    return int(std::ranges::find(Resolutions, row, &Resolution::row) - Resolutions);
}

// 20 frames per second gives 1, and a rate that is not in the list gives 3.
int LiveVideoSettings::fps() const
{
    return int(std::ranges::find(Rates, DataManager::GetInstance().videoEncParam().videoFps) - Rates);
}

int LiveVideoSettings::bitrate() const { return int(DataManager::GetInstance().videoEncParam().videoBitrate); }

bool LiveVideoSettings::isCall() const { return DataManager::GetInstance().appScene == rtc::Scene::VideoCall; }

bool LiveVideoSettings::isAudience() const { return DataManager::GetInstance().roleType() == rtc::Role::Audience; }

bool LiveVideoSettings::isClearPreferred() const
{
    return DataManager::GetInstance().qosParams().preference == rtc::QosPreference::Clear;
}

bool LiveVideoSettings::isClientControlled() const
{
    return DataManager::GetInstance().qosParams().controlMode == rtc::QosControl::Client;
}
