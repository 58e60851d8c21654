#include "base/Debugger.h"
#include "engine/Pages.h"
#include "engine/Scenes.h"
#include "shell/SceneSwitch.h"
#include "testing/School.h"
#include "testing/StandInProgram.h"
#include "workshop/recorder/GMRecordManager.h"

#include <QDir>

#include <gmock/gmock.h>

namespace {
/// In place of ffmpeg: writes its arguments into the last one, and more when it is asked to end.
constexpr const char *Recorder = "for file; do :; done\n"
                                 "trap 'echo whole >> \"$file\"; exit 255' TERM\n"
                                 "echo \"$@\" > \"$file\"\n"
                                 "while :; do sleep 0.01; done\n";

struct Recordings : testing::Test {
    StandInProgram ffmpeg{"ffmpeg", Recorder};
    School school;
    FFRecorder &recorder = GMVCRManager::Instance().ffRecorder;

    QStringList files() const { return QDir(GMRecordManager::recordingsVideoPath() + "Local").entryList(QDir::Files); }
    bool begins()
    {
        GMRecordManager::OpenVCR();
        return school.waitFor([this] { return QFileInfo(recorder.file()).size() > 0; });
    }
    static QString read(const QString &path)
    {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
    }
};
}

TEST_F(Recordings, ThePageKeepsWhatItRecords)
{
    Pages::get().open("TestRecord");
    ASSERT_TRUE(school.tap("开始录制") && school.waitFor("正在录制…"));
    ASSERT_TRUE(school.waitFor([this] { return QFileInfo(recorder.file()).size() > 0; }));
    Pages::get().close("TestRecord"); // it goes on
    Pages::get().open("TestRecord");
    ASSERT_TRUE(school.tap("停止并保存"));
    ASSERT_TRUE(school.waitFor(recorder.file()));
    school.settle();
    school.shot("recorder");

    const QString said = read(recorder.file()),
                  screen = QString("%1x%2").arg(FFRecorder::screenPixels().width()).arg(FFRecorder::screenPixels().height());
    EXPECT_TRUE(said.startsWith("-f x11grab -i ")) << said.toStdString();
    EXPECT_TRUE(said.endsWith(" -y -preset ultrafast -rtbufsize 3500k -b:v 2500k -r 30 -s " + screen + ' ' + recorder.file()
                              + "\nwhole\n"))
        << said.toStdString();
    EXPECT_EQ(files(), QStringList(QString::number(GMRecordManager::recordID) + ".mp4"));
}

TEST_F(Recordings, WhatIsBeingSavedStaysAndTheRestGoes)
{
    ASSERT_TRUE(begins());
    GMRecordManager::CloseVCR(false);
    ASSERT_TRUE(school.waitFor([&] { return !recorder.IsRecording(); }));
    EXPECT_TRUE(files().isEmpty());

    ASSERT_TRUE(begins());
    const QString kept = recorder.file();
    GMRecordManager::CloseVCR(true);
    GMRecordManager::CloseVCR(false);
    Scenes::get().unload(SceneSwitch::MainScene); // the recorder ends before ffmpeg has finished the file
    EXPECT_TRUE(school.waitFor([&] { return read(kept).endsWith("whole\n"); }));
}

TEST_F(Recordings, AFailureIsLoggedAndNeverReportedAsARecording)
{
    auto logs = [&](const char *text, auto act) {
        Debugger::clear();
        expectLog(text);
        act();
        EXPECT_TRUE(school.waitFor([&] {
            const auto lines = Debugger::lines();
            return std::ranges::any_of(lines, [&](auto &line) { return line.find(text) != line.npos; });
        })) << text;
    };
    bool stopped = false;
    logs("当前没有录制进程", [&] { recorder.StopRecording([&] { stopped = true; }); });
    EXPECT_FALSE(stopped);
    EXPECT_FALSE(GMVCRManager::Instance().CreateVCR("", "name"));

    ASSERT_TRUE(begins());
    logs("当前已有录制进程", [&] { recorder.StartRecording(); });
    QFile::remove(recorder.file());
    ffmpeg.replace("exit 1");
    logs("没有录像文件", [&] {
        QDir(GMRecordManager::recordingsVideoPath()).removeRecursively();
        GMRecordManager::CloseVCR(true);
    });
    logs("ffmpeg: no display", [&] {
        ffmpeg.replace("echo first >&2; echo no display >&2; exit 1");
        GMRecordManager::OpenVCR();
    });
}
