/*
 * Fetches a piano's calibration text from the server under one of two keys made from its MAC. The
 * piano's own key is asked first, and the shared one only if that answer is empty.
 */
#include "device/sensors/CalibrationSlot.h"

#include "piano/PianoGateway.h"
#include "webapi/HttpApi.h"

using QK::Piano::Communication::Manager::PianoGateway;
using QK::WebAPI::Client::HttpApi;

CalibrationSlot::CalibrationSlot(const QK::Piano::Communication::Models::QKPiano &piano)
    : m_key(QString::fromStdString(piano.WholeMacStr())), m_sharedKey(QString::fromStdString(piano.MacStr()))
{}

std::optional<CalibrationSlot> CalibrationSlot::ofConnected()
{
    const auto piano = PianoGateway::CPiano();
    return piano && PianoGateway::IsConnected() ? std::optional(CalibrationSlot(*piano)) : std::nullopt;
}

std::optional<CalibrationSlot::Content> CalibrationSlot::read() const
{
    for (const bool isShared : {false, true}) {
        const auto text = HttpApi::GetDriveConfig(isShared ? m_sharedKey : m_key);
        // A failed request ends the read, so it can't pass for a missing calibration.
        if (!text)
            return std::nullopt;
        if (!text->isEmpty())
            return Content{*text, isShared};
    }
    return Content{};
}
