#include "workshop/recorder/GMRecordManager.h"

#include "base/Debugger.h"
#include "engine/Device.h"
#include "engine/Scenes.h"
#include "shell/SceneSwitch.h"

#include <QDateTime>
#include <QDir>

GMVCRManager &GMVCRManager::Instance()
{
    static QPointer<GMVCRManager> manager;
    if (!manager)
        manager = new GMVCRManager(Scenes::get().find(SceneSwitch::MainScene));
    return *manager;
}

bool GMVCRManager::CreateVCR(const QString &outputFolderPath, const QString &fileName)
{
    Debugger::Log("检查录屏条件");
    if (outputFolderPath.isEmpty()) {
        Debugger::LogWarning("非设备端不开启录像功能");
        return false;
    }
    ffRecorder.resolution = FFRecorder::_Auto;
    ffRecorder.framerate = FFRecorder::_30;
    ffRecorder.bitrate = FFRecorder::_2500k;
    ffRecorder.outputPath = FFRecorder::Custom;
    ffRecorder.customOutputPath = outputFolderPath;
    ffRecorder.fileName = fileName;
    Debugger::Log("CreateVCR Success");
    return m_created = true;
}

void GMVCRManager::OpenVCR()
{
    if (!m_created)
        return Debugger::LogWarning("非设备端不开启录像功能");
    ffRecorder.StartRecording();
    Debugger::Log("OpenVCR");
}

void GMVCRManager::CloseVCR(bool save)
{
    if (!ffRecorder.IsRecording() || ffRecorder.isStopping())
        return;
    ffRecorder.StopRecording([this, save, file = ffRecorder.file()] {
        Debugger::Log("CloseVCR");
        if (!save) {
            QFile::remove(file);
        } else if (QFile::exists(file)) {
            Debugger::Log("VCRPath: " + file.toStdString());
            emit saved(file);
        } else {
            Debugger::LogError("VCRPath: 没有录像文件 " + file.toStdString());
        }
    });
}

QString GMRecordManager::recordingsVideoPath() { return Device::get().dataFolder() + "/Recordings/"; }

void GMRecordManager::OpenVCR()
{
    const QString folder = recordingsVideoPath() + "Local";
    recordID = QDateTime::currentDateTime().toString("yyMMddHHmmss").toLongLong();
    while (QFile::exists(folder + '/' + QString::number(recordID) + ".mp4")) // two within a second
        ++recordID;
    auto &manager = GMVCRManager::Instance();
    if (manager.CreateVCR(folder, QString::number(recordID)))
        manager.OpenVCR();
}
