#include "live/rtc/module/Connections.h"
#include "live/rtc/module/Pictures.h"

#include <webrtc/modules/audio_processing/include/audio_processing.h>
#include <webrtc/modules/interface/module_common_types.h>

namespace rtc {
namespace {

/// Only the echo canceller: gain control, noise suppression and the high-pass filter would all spoil a piano.
class WebRtcEchoCanceller final : public EchoCanceller {
public:
    WebRtcEchoCanceller()
    {
        webrtc::Config config;
        config.Set(new webrtc::ExtendedFilter(true));
        config.Set(new webrtc::DelayAgnostic(true));
        m_processing.reset(av::check(webrtc::AudioProcessing::Create(config), "echo canceller"));
        m_processing->echo_cancellation()->set_suppression_level(webrtc::EchoCancellation::kLowSuppression);
        m_processing->echo_cancellation()->Enable(true);
    }

    void played(std::span<const qint16> block) override
    {
        fill(m_played, block);
        m_processing->ProcessReverseStream(&m_played);
    }

    void clean(std::span<qint16> block) override
    {
        constexpr int LeastDelayMs = 80; // of the buffers on the way (speaker 43, microphone 40); the canceller finds the rest
        fill(m_heard, block);
        m_processing->set_stream_delay_ms(LeastDelayMs);
        if (m_processing->ProcessStream(&m_heard) == webrtc::AudioProcessing::kNoError)
            std::copy_n(m_heard.data_, block.size(), block.begin());
    }

private:
    static void fill(webrtc::AudioFrame &frame, std::span<const qint16> block)
    {
        frame.sample_rate_hz_ = capture::SampleRateHz;
        frame.num_channels_ = capture::Channels;
        frame.samples_per_channel_ = block.size() / capture::Channels;
        std::ranges::copy(block, frame.data_);
    }

    std::unique_ptr<webrtc::AudioProcessing> m_processing;
    webrtc::AudioFrame m_played, m_heard;
};

class Module final : public Media {
public:
    Module()
    {
        av_log_set_level(AV_LOG_QUIET);
        startGStreamer();
    }
    std::unique_ptr<PictureEncoder> createEncoder() override { return createH264Encoder(); }
    std::unique_ptr<EchoCanceller> createEchoCanceller() override { return std::make_unique<WebRtcEchoCanceller>(); }
    std::unique_ptr<Connection> connect(Connection::Setup setup) override { return openConnection(std::move(setup)); }
};

}
}

extern "C" rtc::Media *rtcMedia()
{
    static rtc::Module module;
    return &module;
}
