#include "testing/School.h"

#include "account/SeverLoad.h"
#include "base/Files.h"
#include "device/QKPianoList.h"
#include "device/communicationManger.h"
#include "engine/Pages.h"
#include "engine/Scenes.h"
#include "home/App.h"
#include "messaging/IMSDK.h"
#include "peers/messaging/Broker.h"
#include "peers/messaging/Service.h"
#include "piano/PianoGateway.h"
#include "piano/ScanPiano.h"
#include "shell/SceneSwitch.h"
#include "testing/ReservedPort.h"
#include "webapi/HttpApi.h"

#include <QDir>
#include <gtest/gtest.h>

namespace fs = std::filesystem;
using QK::Piano::Communication::Manager::PianoGateway;
using QK::Piano::Communication::Manager::ScanPiano;
using QK::WebAPI::Client::HttpApi;

struct School::Parts {
    QObject context;
    const ReservedPort port;
    std::optional<SeverLoad::User> user;
    std::mutex lock;
    QStringList serverLines;
    std::optional<messaging::Broker> broker;
    std::optional<messaging::Service> service;
};

// A server's first start takes seconds: it is made once for all tests of a program.
static fs::path freshServerData()
{
    static const QTemporaryDir folder;
    static const bool made = (server::WebServer({.data = folder.path().toStdString(), .sampleWorks = false}), true);
    Q_UNUSED(made)
    return folder.path().toStdString();
}

School::School(Options options) : m_options(std::move(options)), m_parts(std::make_unique<Parts>())
{
    if (m_options.settings.isEmpty()) {
        fs::copy(freshServerData(), path("server").toStdString(), fs::copy_options::recursive);
        if (m_options.messaging)
            startMessaging();
        startServer();
        m_options.settings = path("settings.ini");
        base::writeFile(m_options.settings.toStdString(),
                        "[server]\naddress = " + m_server->address().toStdString()
                            + "\nkeys = server/keys.txt\n[camera]\nalways = true\n"
                            + "[messaging]\nenabled = " + (m_options.messaging ? "true\n" : "false\n"));
    }
    // The piano answers once a second of real time, and the app's watchdog counts the test's.
    QObject::connect(&FrameClock::get(), &FrameClock::frame, &m_parts->context, [this] {
        if (PianoGateway::IsConnected())
            PianoGateway::Show_Delay.raise(0);
    });
    startApp();
}

School::~School()
{
    if (auto *test = testing::UnitTest::GetInstance()->current_test_info(); test && testing::Test::HasFailure()) {
        const QString file =
            QDir::temp().filePath(QStringLiteral("qinfang-%1.png").arg(QString(test->name()).replace(u'/', u'-')));
        if (m_window->shot(file))
            std::fprintf(stderr, "The screen at the end: %s\n", qPrintable(file));
    }
    m_app.reset();
    events();
}

// The app gives it back and takes it again whenever its scan pauses. The system hands out no port below 32768 by itself, so
// no other program gets it meanwhile.
static uint16_t discoveryPort() { return uint16_t(20000 + QCoreApplication::applicationPid() % 10000); }

void School::startApp()
{
    m_app =
        std::make_unique<App>(App::Options{m_options.settings.toStdString(), path(m_appFolder).toStdString(), m_options.screen});
    ScanPiano::Port = discoveryPort();
    use(&m_app->window());
    if (m_options.telephone.isEmpty()) {
        m_app->open(SeverLoad::SceneName);
        waitFor([] { return Scenes::get().isLoaded(SeverLoad::SceneName); });
        return;
    }
    if (auto reply = HttpApi::Login({.Password = "piano123", .Telephone = m_options.telephone}))
        m_parts->user = reply->PAUser;
    if (!m_parts->user)
        throw std::runtime_error("can't sign in as " + m_options.telephone.toStdString());
    SeverLoad::setUser(*m_parts->user);
    m_app->open(SceneSwitch::MainScene);
    if (!waitFor([] { return !Pages::get().tab().isEmpty() && communicationManger::instance; }))
        throw std::runtime_error("the home screen did not come");
    if (m_parts->service && m_server && !waitFor([] { return IMSDK::get().isSignedIn(); }, 0))
        throw std::runtime_error("the app did not sign in to messaging: status "
                                 + std::to_string(int(IMSDK::get().GetLoginStatus())) + ", the server gives "
                                 + HttpApi::Get(QStringLiteral("/Messaging/UserSig")).toStdString());
}

void School::restartApp() { moveApp(m_appFolder); }

void School::moveApp(const QString &name)
{
    m_app.reset();
    events();
    fs::rename(path(m_appFolder).toStdString(), path(name).toStdString());
    m_appFolder = name;
    startApp();
}

void School::startServer()
{
    server::WebServer::Options options{.data = path("server").toStdString(), .port = m_parts->port};
    options.say = [parts = m_parts.get()](const QString &line) {
        std::lock_guard guard(parts->lock);
        parts->serverLines.prepend(line);
    };
    if (m_options.messaging)
        options.messaging = path("messaging").toStdString();
    if (!m_options.watchesLiveRooms)
        options.ownerPatience = std::chrono::hours(1);
    options.linePatience = m_options.linePatience;
    if (m_options.server)
        m_options.server(options);
    m_server = std::make_unique<server::WebServer>(options);
}

void School::startMessaging()
{
    const fs::path data = path("messaging").toStdString();
    m_parts->broker.emplace(messaging::Broker::Options{data});
    m_parts->service.emplace(messaging::Service::Options{.data = data, .requestsPerSecond = 0});
}

void School::stopMessaging()
{
    m_parts->service.reset();
    m_parts->broker.reset();
}

QString School::serverSaid(const QString &word) const
{
    std::lock_guard guard(m_parts->lock);
    for (auto &line : m_parts->serverLines)
        if (line.startsWith(word + u' '))
            return line.mid(word.size() + 1);
    return {};
}

peers::PianoPeer &School::connectPiano(const peers::PianoPeer::Options &options)
{
    if (!m_piano)
        m_piano = std::make_unique<peers::PianoPeer>(options);
    using namespace QK::Piano::Communication::Models;
    const QKPiano found({1, 1}, PianoTypeEnum::Piano, options.mac, ByteTools::GetIPBytes(options.ip), m_piano->port());
    QKPianoList::get().add(found);
    communicationManger::instance->connectPiano(found);
    auto connected = [] {
        return !communicationManger::gangqing && PianoGateway::IsConnected() && communicationManger::prompTmessage_list.isEmpty();
    };
    if (!waitFor(connected, 0))
        throw std::runtime_error("the piano did not connect");
    return *m_piano;
}

void School::losePiano()
{
    m_piano.reset();
    waitFor([] { return !QKPianoList::get().isConnected() && communicationManger::prompTmessage_list.isEmpty(); }, 0);
    frame(0);
}
