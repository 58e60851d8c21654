#include "media/capture/Microphone.h"

#include "base/Debugger.h"
#include "base/Pool.h"
#include "media/capture/Sources.h"

Microphone::Microphone(std::function<void(capture::Sound)> hear, std::function<void()> missing)
{
    base::runTask([stop = m_stop, hear = std::move(hear), missing = std::move(missing)] {
        try {
            capture::listen(stop, hear);
        } catch (const std::exception &error) {
            Debugger::LogWarning(std::string("没有麦克风设备 ") + error.what());
            if (missing)
                missing();
        }
    });
}
