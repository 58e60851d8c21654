#include "workshop/recorder/TestRecord.h"

#include "base/Debugger.h"
#include "engine/Device.h"
#include "engine/Pages.h"
#include "workshop/recorder/GMRecordManager.h"

static const PageEntry testRecordPage{"TestRecord", "Workshop/TestRecordPage"};

void TestRecord::Start()
{
    auto &manager = GMVCRManager::Instance();
    connect(&manager.ffRecorder, &FFRecorder::recordingChanged, this, &TestRecord::changed);
    connect(&manager, &GMVCRManager::saved, this, [this](const QString &file) {
        m_file = file;
        emit changed();
    });
    audioDevice = FFRecorder::soundInput().value(1);
    Debugger::Log("麦克风：" + audioDevice.toStdString());
    emit changed();
}

bool TestRecord::isRecording() const { return GMVCRManager::Instance().ffRecorder.IsRecording(); }

void TestRecord::StartClick()
{
    auto log = [](const char *what, QSize size) {
        Debugger::Log(what + std::to_string(size.width()) + "   " + std::to_string(size.height()));
    };
    log("Screen.currentResolution:", FFRecorder::screenPixels());
    log("Screen:", Device::get().screen());
    audioSource.play(40, 300, 1);
    GMRecordManager::OpenVCR();
}

void TestRecord::EndClick() { GMRecordManager::CloseVCR(true); }
