// Figures of docs/video.md. Each benchmark runs once, in real time.
#include "Classroom.h"

#include <benchmark/benchmark.h>

#include <fstream>
#include <malloc.h>

using namespace classroom;

namespace {

QStringList processStatus(int process)
{
    std::string line;
    std::getline(std::ifstream("/proc/" + std::to_string(process) + "/stat"), line);
    return QString::fromStdString(line).section(") ", -1).split(u' ');
}
double cpuSeconds(int process)
{
    const QStringList status = processStatus(process);
    return (status[11].toDouble() + status[12].toDouble()) / sysconf(_SC_CLK_TCK);
}
double residentMb(int process) { return processStatus(process)[21].toDouble() * sysconf(_SC_PAGESIZE) / 1e6; }

/// Percent of one core that the process takes in the next ten seconds.
double load(int process)
{
    const double before = cpuSeconds(process);
    pass(10s);
    return (cpuSeconds(process) - before) * 10;
}

// A moving picture of a camera's size, which takes the whole bitrate.
QImage busyPicture(bool)
{
    static const QImage scene = [] {
        QImage grain(100, 50, QImage::Format_RGB32);
        std::generate_n(grain.bits(), grain.sizeInBytes(), std::rand);
        return grain.scaled(1600, 800, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    }();
    return QImage(scene.constScanLine(clockMs() / 50 % 80) + clockMs() / 20 % 320 * 4, 1280, 720, scene.bytesPerLine(),
                  scene.format());
}

void cameraToScreen(benchmark::State &state, rtc::Role role)
{
    Server server;
    Person teacher(server, 1), pupil(server, 3);
    teacher.teach();
    teacher.learns("entered");
    pass(2s);
    const auto began = capture::now();
    pupil.attend(teacher.id);
    if (role == rtc::Role::Anchor)
        pupil.goOnAir();
    if (!pupil.comesToSee(teacher.id, Front))
        return state.SkipWithError("no picture");
    state.counters["first_picture_ms"] = (capture::now() - began) / 1ms;

    std::vector<int> ages;
    QObject context;
    QObject::connect(&pupil.cloud, &rtc::Cloud::frameChanged, &context, [&](const QString &userId) {
        if (userId == teacher.id)
            ages.push_back(ageMs(pupil.cloud.frame(userId)));
    });
    QTimer sender;
    int sent = 0, soundChecks = 0, soundGaps = 0;
    QObject::connect(&sender, &QTimer::timeout, [&] {
        if (sent < 190)
            teacher.cloud.sendSEIMsg(QByteArray::number(++sent));
        ++soundChecks;
        soundGaps += pupil.hears(LeftHz, 0) < ToneLevel * 0.8;
    });
    sender.start(100);
    for (auto _ : state)
        pass(20s);
    std::ranges::sort(ages);
    state.counters["median_ms"] = ages.at(ages.size() / 2);
    state.counters["p5_ms"] = ages.at(ages.size() * 5 / 100);
    state.counters["p95_ms"] = ages.at(ages.size() * 95 / 100);
    state.counters["fps"] = ages.size() / 20.0;
    state.counters["sei_percent"] = 100.0 * pupil.messages[teacher.id].size() / sent;
    state.counters["sound_gaps_percent"] = 100.0 * soundGaps / soundChecks;
}
BENCHMARK_CAPTURE(cameraToScreen, audience, rtc::Role::Audience)->Iterations(1);
BENCHMARK_CAPTURE(cameraToScreen, onAir, rtc::Role::Anchor)->Iterations(1);

// The layer alone, without a window. Each figure is what that step adds.
void processorLoad(benchmark::State &state)
{
    Server server;
    Person teacher(server, 1), pupil(server, 3);
    teacher.film = busyPicture;
    teacher.teach();
    for (auto _ : state) {
        pass(3s);
        const double sending = load(getpid());
        pupil.attend(teacher.id);
        pass(3s);
        const double watching = load(getpid());
        teacher.cloud.setBeautyStyle({rtc::BeautyStyle::Smooth, 9, 9});
        state.counters = {{"sender", sending}, {"viewer", watching - sending}, {"beauty", load(getpid()) - watching}};
    }
}
BENCHMARK(processorLoad)->Iterations(1);

void thirtyViewers(benchmark::State &state)
{
    QStringList codes;
    Server server(10min, [&](const QString &line) { codes += line.section(u' ', -1); });
    Person teacher(server, 1);
    teacher.film = busyPicture;
    teacher.teach();
    std::list<Person> viewers;
    int frames = 0, framesSent = 0;
    QObject::connect(&teacher.cloud, &rtc::Cloud::frameChanged, [&] { ++framesSent; });
    for (int number = 0; number < 30; ++number) {
        api::BaseUser user;
        user.Telephone = QString::number(13900000000 + number);
        user.Password = "piano123";
        api::HttpApi::GetSMSCode(int(api::SmsCodeTypeEnum::注册), user.Telephone);
        api::HttpApi::Reg(codes.last().toInt(), user);
        Person &viewer = viewers.emplace_back(server.web.port(), user.Telephone);
        viewer.hasSpeaker = false;
        viewer.attend(teacher.id);
        QObject::connect(&viewer.cloud, &rtc::Cloud::frameChanged, [&] { ++frames; });
        pass(100ms);
    }
    for (Person &viewer : viewers)
        waitFor([&] { return !viewer.cloud.frame(teacher.id).isNull(); });
    frames = framesSent = 0;
    for (auto _ : state)
        state.counters["janus_percent"] = load(server.janus());
    state.counters["janus_mb"] = residentMb(server.janus());
    state.counters["fps"] = frames / 10.0 / viewers.size();
    state.counters["fps_sent"] = framesSent / 10.0;
    state.counters["online"] = teacher.room().Online;
}
BENCHMARK(thirtyViewers)->Iterations(1);

// Co-host and viewer are in this process, so the figures are those of both.
void growthWithCoHostVisits(benchmark::State &state)
{
    Server server;
    Person teacher(server, 1), pupil(server, 3);
    teacher.teach();
    teacher.cloud.startRemoteView(pupil.id);
    pupil.attend(teacher.id);
    const auto visits = [&](int count) {
        while (count--) {
            pupil.goOnAir();
            teacher.comesToSee(pupil.id, Front);
            pupil.cloud.switchRole(rtc::Role::Audience);
            teacher.learns("off " + pupil.id);
        }
        pass(2s);
        return std::pair(residentMb(getpid()), mallinfo2().uordblks / 1e6);
    };
    constexpr int Count = 30;
    const auto before = visits(30);
    for (auto _ : state) {
        const auto after = visits(Count);
        state.counters = {{"resident_mb_each", (after.first - before.first) / Count},
                          {"heap_mb_each", (after.second - before.second) / Count}};
    }
}
BENCHMARK(growthWithCoHostVisits)->Iterations(1);

}
