#include "base/Files.h"
#include "engine/Pages.h"
#include "media/capture/StandIn.h"
#include "media/capture/StartVideo.h"
#include "testing/Films.h"
#include "testing/FrameTimes.h"
#include "testing/School.h"

#include <QUrl>

#include <thread>

// The frames of a screen that shows the camera, while ten seconds of a lively 720p picture are recorded.
static void recording720p(benchmark::State &state)
{
    School school;
    films::output("ffmpeg", {"-f", "lavfi", "-i", "testsrc2=1280x720:30,noise=alls=12:allf=t", "-f", "lavfi", "-i", "sine", "-t",
                             "3", "-preset", "ultrafast", school.path("film.mp4")});
    capture::StandIn::set({school.path("film.mp4"), true});
    base::writeFile(
        school.path("Take.qml").toStdString(),
        "import Engine; import Media\nPage { StartVideo { id: take } CameraView { camera: take.camera; width: parent.width } }");
    Pages::define("take", QUrl::fromLocalFile(school.path("Take.qml")).toString());
    auto *recorder = Pages::get().open("take")->findChild<StartVideo *>();
    school.settle();
    FrameTimes times;
    for (auto _ : state) {
        recorder->OnClick();
        for (auto due = capture::now(), end = due + std::chrono::seconds(10); due < end;
             due += std::chrono::microseconds(16667)) {
            std::this_thread::sleep_until(due);
            times.frame(school);
        }
        QElapsedTimer finishing;
        finishing.start();
        recorder->OnPauseClick();
        school.waitInRealTime([&] { return recorder->phase() == StartVideo::Replay; });
        state.counters["finish_ms"] = double(finishing.elapsed());
    }
    times.report(state);
    state.counters["video_frames"] = films::track(StartVideo::FilePathVideo, "v")["nb_frames"].toString().toDouble();
    state.counters["video_seconds"] = recorder->AllVideoTime();
}
BENCHMARK(recording720p)->Iterations(1)->Unit(benchmark::kMillisecond);
