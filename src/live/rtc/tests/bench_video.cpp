// Figures of docs/video.md. Each benchmark runs once, in real time.
#include "Classroom.h"
#include "testing/Program.h"
#include "webapi/AESHelper.h"

#include <QTcpSocket>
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

// The longest time for which the main thread is kept from its events in each step, with the processor time within it. It comes
// first, so that the module is still to be loaded; GST_REGISTRY=/tmp/new.bin gives that of a new machine.
void mainThreadStalls(benchmark::State &state)
{
    Server server;
    Person teacher(server, 1), pupil(server, 3);
    teacher.open("Online");
    const auto now = [] {
        timespec cpu;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &cpu);
        return std::pair(capture::now().time_since_epoch() / 1.0ms, cpu.tv_sec * 1e3 + cpu.tv_nsec / 1e6);
    };
    const auto step = [&](const std::string &name, const std::function<void()> &act) {
        auto last = now();
        std::pair<double, double> longest;
        QTimer pulse;
        QObject::connect(&pulse, &QTimer::timeout, [&] {
            const auto before = std::exchange(last, now());
            longest = std::max(longest, {last.first - before.first, last.second - before.second});
        });
        pulse.start(1);
        act();
        pass(1s);
        state.counters[name + "_ms"] = longest.first;
        state.counters[name + "_cpu_ms"] = longest.second;
    };
    for (auto _ : state) {
        step("1_camera", [&] { teacher.goOnAir(), teacher.comesToSee("", Front); });
        step("2_open",
             [&] { teacher.cloud.enterRoom({.ownerId = teacher.id, .role = rtc::Role::Anchor}), teacher.learns("entered"); });
        step("3_join", [&] { pupil.attend(teacher.id), pupil.comesToSee(teacher.id, Front); });
        step("4_link", [&] { pupil.goOnAir(), teacher.cloud.startRemoteView(pupil.id), teacher.comesToSee(pupil.id, Front); });
        step("5_leave", [&] { pupil.cloud.exitRoom(), teacher.cloud.exitRoom(); });
    }
}
BENCHMARK(mainThreadStalls)->Iterations(1);

/// A server of its own, or one that runs elsewhere and answers here too: QF_SERVER="PORT FOLDER". For lines that lose packets.
struct AnyServer {
    AnyServer()
    {
        if (const QStringList other = qEnvironmentVariable("QF_SERVER").split(u' '); other.size() == 2) {
            port = other[0].toInt();
            QK::Helper::AESHelper::loadKeys((other[1] + "/keys.txt").toStdString());
        } else {
            port = own.emplace().web.port();
        }
    }
    std::optional<Server> own;
    int port = 0;
};

// From the tap on a card to the picture.
void joining(benchmark::State &state, rtc::Role role)
{
    constexpr int Visits = 30;
    AnyServer server;
    Person teacher(server.port, "13800000001"), pupil(server.port, "13800000003");
    teacher.teach();
    teacher.learns("entered");
    std::vector<double> times;
    for (auto _ : state) {
        while (times.size() < Visits) {
            pass(300ms);
            const auto began = capture::now();
            pupil.attend(teacher.id);
            if (role == rtc::Role::Anchor)
                pupil.goOnAir();
            pupil.comesToSee(teacher.id, Front);
            times.push_back((capture::now() - began) / 1ms);
            pupil.cloud.exitRoom();
        }
    }
    std::ranges::sort(times);
    state.counters = {{"median_ms", times[Visits / 2]}, {"p90_ms", times[Visits * 9 / 10]}, {"worst_ms", times.back()}};
}
BENCHMARK_CAPTURE(joining, audience, rtc::Role::Audience)->Iterations(1);
BENCHMARK_CAPTURE(joining, onAir, rtc::Role::Anchor)->Iterations(1);

void cameraToScreen(benchmark::State &state, rtc::Role role)
{
    AnyServer server;
    Person teacher(server.port, "13800000001"), pupil(server.port, "13800000003");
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

int relayOf(int server)
{
    const std::string children = "/proc/" + std::to_string(server) + "/task/";
    for (const auto &thread : std::filesystem::directory_iterator(children)) {
        std::ifstream list(thread.path() / "children");
        for (int child; list >> child;)
            if (std::filesystem::read_symlink("/proc/" + std::to_string(child) + "/exe").filename() == "qinfang-relay")
                return child;
    }
    return 0;
}

// The teacher strikes or lets go of 40 keys a second, and each viewer checks the relay's delay once a second.
void thirtyViewers(benchmark::State &state)
{
    const QTemporaryDir data;
    Program program("qinfang-server", {"--port", "0", "--data", data.path()});
    const int port = program.port();
    QK::Helper::AESHelper::loadKeys(data.filePath("keys.txt").toStdString());
    Person teacher(port, "13800000001");
    teacher.film = busyPicture;
    teacher.teach();
    const api::LiveRoom room = teacher.room();
    std::list<Person> viewers;
    std::list<QTcpSocket> lines;
    int frames = 0, framesSent = 0, keysSent = 0;
    QObject::connect(&teacher.cloud, &rtc::Cloud::frameChanged, [&] { ++framesSent; });
    for (int number = 0; number < 30; ++number) {
        api::BaseUser user;
        user.Telephone = QString::number(13900000000 + number);
        user.Password = "piano123";
        api::HttpApi::GetSMSCode(int(api::SmsCodeTypeEnum::注册), user.Telephone);
        api::HttpApi::Reg(program.said("sms").section(u' ', -1).toInt(), user);
        Person &viewer = viewers.emplace_back(port, user.Telephone);
        viewer.hasSpeaker = false;
        viewer.attend(teacher.id);
        QObject::connect(&viewer.cloud, &rtc::Cloud::frameChanged, [&] { ++frames; });
        lines.emplace_back().connectToHost(room.TcpIp, room.TcpPort);
        pass(100ms);
    }
    for (Person &viewer : viewers)
        waitFor([&] { return !viewer.cloud.frame(teacher.id).isNull(); });

    const QByteArray key = QByteArray::fromHex("ffc008 0001 000000 28 00c8"), check = QByteArray::fromHex("ffe602 0001");
    QTcpSocket source;
    source.connectToHost(room.TcpIp, room.TcpPort);
    QTimer playing;
    QObject::connect(&playing, &QTimer::timeout, [&] {
        source.write(key);
        if (++keysSent % 40 == 0)
            for (QTcpSocket &line : lines)
                line.write(check);
    });
    playing.start(25);

    const int janus = janusOf(data), web = processStatus(janus)[1].toInt();
    const std::map<std::string, int> servers{{"janus", janus}, {"web", web}, {"relay", relayOf(web)}};
    std::map<std::string, double> cpuBefore;
    for (const auto &[name, process] : servers)
        cpuBefore[name] = cpuSeconds(process);
    frames = framesSent = 0;
    for (auto _ : state)
        pass(10s);
    for (const auto &[name, process] : servers) {
        state.counters[name + "_percent"] = (cpuSeconds(process) - cpuBefore[name]) * 10;
        state.counters[name + "_mb"] = residentMb(process);
    }
    state.counters["fps"] = frames / 10.0 / viewers.size();
    state.counters["fps_sent"] = framesSent / 10.0;
    state.counters["online"] = teacher.room().Online;
    playing.stop();
    pass(1s);
    state.counters["viewers_with_all_keys"] =
        std::ranges::count_if(lines, [&](QTcpSocket &line) { return line.readAll().count(key) == keysSent; });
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
