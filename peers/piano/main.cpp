// qinfang-piano: a piano for those who have none. See docs/piano-protocol.md.
#include "base/Program.h"
#include "base/SeatPlaces.h"
#include "peers/piano/Console.h"
#include "peers/piano/SensorBoard.h"
#include "peers/piano/Window.h"
#include "sound/PianoSynth.h"

#include <QFont>
#include <QGuiApplication>
#include <QImage>
#include <QLibrary>
#include <QScreen>
#include <QTimer>

#include <csignal>
#include <getopt.h>
#include <iostream>

using namespace peers;

namespace {

struct Arguments {
    PianoPeer::Options piano{.port = 5078, .announceTo = "127.255.255.255:5077"};
    std::string sounds = base::asset("sounds/piano.sf3");
    std::string shot;
    QSize size;
    uint16_t sensorsPort = 0; // 0: no sensor board
    int seat = 0, column = 0, columns = 0;
    bool headless = false;
};

// 127.0.0.1 has 02:01:00:00:7F:51. As with real pianos of one batch, its neighbours differ in the last byte alone.
std::array<uint8_t, 6> macFor(const std::string &ip)
{
    auto part = QK::Piano::Communication::Models::ByteTools::GetIPBytes(ip);
    return {0x02, 0x01, part[2], part[1], part[0], uint8_t(0x50 + part[3])};
}

// False: told how to use it.
bool read(int argc, char **argv, Arguments &arguments)
{
    const option options[] = {{"ip", required_argument, nullptr, 'i'},
                              {"port", required_argument, nullptr, 'p'},
                              {"announce", required_argument, nullptr, 'a'},
                              {"mac", required_argument, nullptr, 'm'},
                              {"data", required_argument, nullptr, 'd'},
                              {"sounds", required_argument, nullptr, 's'},
                              {"headless", no_argument, nullptr, 'h'},
                              {"size", required_argument, nullptr, 'S'},
                              {"shot", required_argument, nullptr, 'P'},
                              {"seat", required_argument, nullptr, 'n'},
                              {"column", required_argument, nullptr, 'c'},
                              {"sensors", required_argument, nullptr, 'b'},
                              {"help", no_argument, nullptr, '?'}, // answered like an unknown one
                              {}};
    bool hasMac = false;
    for (int option; (option = ::getopt_long(argc, argv, "", options, nullptr)) != -1;) {
        switch (option) {
        case 'i': arguments.piano.ip = optarg; break;
        case 'p': arguments.piano.port = portIn(optarg); break;
        case 'a': arguments.piano.announceTo = optarg; break;
        case 'm':
            arguments.piano.mac = QK::Piano::Communication::Models::ByteTools::GetMacBytes(optarg);
            hasMac = true;
            break;
        case 'd': arguments.piano.data = optarg; break;
        case 's': arguments.sounds = optarg; break;
        case 'b': arguments.sensorsPort = portIn(optarg); break;
        case 'h': arguments.headless = true; break;
        case 'P': arguments.shot = optarg; break;
        case 'n': arguments.seat = std::atoi(optarg); break;
        case 'c':
            if (std::sscanf(optarg, "%d/%d", &arguments.column, &arguments.columns) != 2 || arguments.column < 1
                || arguments.column > arguments.columns)
                throw std::invalid_argument("--column wants a place like 2/3");
            break;
        case 'S':
            if (int width = 0, height = 0; std::sscanf(optarg, "%dx%d", &width, &height) == 2) {
                arguments.size = {width, height};
                break;
            }
            [[fallthrough]];
        default:
            std::cerr << "qinfang-piano [options]\n"
                         "  --ip A               listen there and announce it (127.0.0.1; a second piano: 127.0.0.2)\n"
                         "  --port N             5078, the only one that apps expect of an announced piano; 0: a free one\n"
                         "  --announce IP:PORT   where to (127.255.255.255:5077, which every app on this machine hears);\n"
                         "                       empty: nowhere\n"
                         "  --mac AA:BB:...      else made from the address: neighbours differ in the last byte\n"
                         "  --data DIR           keep forces, firmware and Wi-Fi there; else they are forgotten at the end\n"
                         "  --sensors PORT       with a sensor board that listens there (apps look at 5079)\n"
                         "  --sounds FILE        another soundfont\n"
                         "  --size WxH           of the window\n"
                         "  --seat N             a number for the window's title\n"
                         "  --column I/N         stand where the app of seat I of N leaves room\n"
                         "  --shot FILE          save a picture of the window and end\n"
                         "  --headless           no window and no sound; each key it plays is a line on standard output:\n"
                         "                       play MS key KEY FORCE LENGTH, and each work mode: mode N\n"
                         "                       after a change: firmware RUNNING NEXT wifi NAME\n"
                      << CommandHelp;
            return false;
        }
    }
    if (!hasMac)
        arguments.piano.mac = macFor(arguments.piano.ip);
    return true;
}

std::unique_ptr<SensorBoard> fitSensors(PianoPeer &piano, const Arguments &arguments)
{
    if (!arguments.sensorsPort)
        return nullptr;
    auto board =
        std::make_unique<SensorBoard>(SensorBoard::Options{arguments.piano.ip, arguments.sensorsPort, arguments.piano.data});
    board->follow(piano.Moves);
    return board;
}

int runHeadless(const Arguments &arguments)
{
    PianoPeer piano(arguments.piano);
    const auto sensors = fitSensors(piano, arguments);
    auto plays = piano.Plays.subscribe([](const PianoPeer::Play &play) {
        say("play " + std::to_string(play.time) + " key " + std::to_string(play.key) + " " + std::to_string(play.force) + " "
            + std::to_string(play.length));
    });
    auto modes = piano.ModeChanges.subscribe([](PianoPeer::WorkMode mode) { say("mode " + std::to_string(int(mode))); });
    auto changes = piano.StatusChanges.subscribe([](const PianoPeer::Status &status) {
        using QK::Piano::Communication::Models::ByteTools;
        say("firmware " + ByteTools::VersionTostr(status.firmware) + " " + ByteTools::VersionTostr(status.nextFirmware) + " wifi "
            + status.network);
    });
    say("ready " + std::to_string(piano.port()));
    runConsole(piano);
    return 0;
}

void place(QWindow &window, int column, int columns)
{
    const QRect all = window.screen()->availableGeometry();
    const auto at = base::seatPlaces(all.width(), all.height(), column, columns).piano;
    window.setGeometry(all.x() + at.x, all.y() + at.y, at.width, at.height);
}

// X11 sends a held letter as let go and struck again, and Qt takes that for real whenever the machine is busy.
void stopRepeating(QGuiApplication &app)
{
    const auto *x11 = app.nativeInterface<QNativeInterface::QX11Application>();
    Display *display = x11 ? x11->display() : nullptr;
    using Set = int (*)(Display *, int, int *);
    if (const auto set = Set(QLibrary::resolve(QStringLiteral("X11"), 6, "XkbSetDetectableAutoRepeat")); display && set)
        set(display, true, nullptr);
}

int runWindow(QGuiApplication &app, const Arguments &arguments)
{
    stopRepeating(app);
    PianoPeer piano(arguments.piano);
    const auto sensors = fitSensors(piano, arguments);
    sound::PianoSynth synth(arguments.sounds);
    auto moves = piano.Moves.subscribe([&](uint8_t key, uint16_t force) { synth.move(key, force); });
    Window window(piano, QString::fromStdString(arguments.piano.ip) + ":" + QString::number(piano.port()));
    if (arguments.size.isValid())
        window.resize(arguments.size);
    if (arguments.seat)
        window.setTitle(QStringLiteral("%1号座 · 钢琴").arg(arguments.seat));
    if (arguments.columns)
        place(window, arguments.column, arguments.columns);
    window.show();
    say("ready " + std::to_string(piano.port()));
    std::thread console([&] {
        runConsole(piano);
        QMetaObject::invokeMethod(&app, &QCoreApplication::quit, Qt::QueuedConnection);
    });
    int result = 0;
    if (!arguments.shot.empty())
        QTimer::singleShot(500, &app, [&] { // time for lines on standard input to press some keys
            result = window.picture().save(QString::fromStdString(arguments.shot)) ? 0 : 1;
            app.quit();
        });
    app.exec();
    ::kill(::getpid(), SIGTERM); // ends the console, where the window was closed
    console.join();
    return result;
}

}

int main(int argc, char **argv)
{
    try {
        // Before the first thread: the console waits for these signals.
        sigset_t ends;
        sigemptyset(&ends);
        sigaddset(&ends, SIGTERM);
        sigaddset(&ends, SIGINT);
        pthread_sigmask(SIG_BLOCK, &ends, nullptr);
        std::signal(SIGPIPE, SIG_IGN);

        Arguments arguments;
        const auto needsNoDisplay = [](std::string_view argument) { return argument == "--headless" || argument == "--help"; };
        if (std::any_of(argv, argv + argc, needsNoDisplay))
            return read(argc, argv, arguments) ? runHeadless(arguments) : 2;
        QGuiApplication app(argc, argv); // takes its own options away
        QFont font;
        font.setFamilies({"Noto Sans CJK SC"});
        app.setFont(font);
        return read(argc, argv, arguments) ? runWindow(app, arguments) : 2;
    } catch (const std::exception &e) {
        std::cerr << "qinfang-piano: " << e.what() << "\n";
        return 1;
    }
}
