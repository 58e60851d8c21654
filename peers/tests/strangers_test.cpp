// A hostile user against the real programs, while an honest one goes on: every request of his is served. Each kind of hostility
// lasts for a second. By hand it lasts longer, and half of the requests must be served within 100 ms, which is too much to ask
// of a machine that is busy with other tests:
//     QF_STRANGERS_SECONDS=60 build/bin/strangers_tests --gtest_filter=*AllAtOnce
#include "base/Cancel.h"
#include "base/Debugger.h"
#include "peers/messaging/tests/Rig.h"
#include "peers/relay/tests/Caller.h"
#include "testing/Program.h"
#include "webapi/AESHelper.h"
#include "webapi/HttpApi.h"
#include "webapi/HttpClient.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sys/resource.h>

using namespace QK::WebAPI::Client;

namespace {

const QString Password = QStringLiteral("piano123");

struct Account {
    explicit Account(const QString &telephone) : telephone(telephone)
    {
        const auto login = HttpApi::AskLogin({Password, telephone, {}}).value();
        HttpApi::UseLogin(login.Token, login.PAUser.value());
        token = login.Token.toStdString();
        id = QString::number(login.PAUser->Id);
        signature = IMSDK::askWebServer().value();
    }
    QString telephone, id;
    std::string token;
    im::UserSig signature;
};

struct Programs {
    int argc = 0;
    QCoreApplication application{argc, nullptr};
    QTemporaryDir folder;
    Program messaging{"qinfang-messaging", {"--data", folder.filePath("messaging")}};
    const int messagingPort = messaging.port();
    Program server{"qinfang-server",
                   {"--port", "0", "--data", folder.filePath("server"), "--messaging", folder.filePath("messaging")}};
    const int serverPort = server.port();
    Program relay{"qinfang-relay", {}};
    const uint16_t relayPort = uint16_t(relay.port());
};

/// How much more memory than now a process takes from here on.
class MemoryGrowth {
public:
    explicit MemoryGrowth(qint64 process) : m_folder("/proc/" + std::to_string(process))
    {
        std::ofstream(m_folder + "/clear_refs") << 5; // lets the peak begin anew
        m_atFirst = peakMb();
    }
    int mb() const { return peakMb() - m_atFirst; }

private:
    int peakMb() const
    {
        std::ifstream status(m_folder + "/status");
        for (std::string word; status >> word;)
            if (int kb = 0; word == "VmHWM:" && status >> kb)
                return kb >> 10;
        return 0;
    }

    const std::string m_folder;
    int m_atFirst = 0;
};

class Honest {
public:
    Honest(const Account &pupil, const Account &teacher, uint16_t relayPort)
        : m_teachersId(teacher.id), m_ownPiano(relayPort), m_teachersPiano(relayPort)
    {
        HttpApi::UseLogin(QString::fromStdString(pupil.token), HttpApi::GetUserInfo(pupil.id.toLongLong())->Data.value());
        QObject::connect(&m_teacher, &IMSDK::RecvNewMsg, [this, id = pupil.id](const im::Message &message) {
            if (message.sender.id == id)
                m_teacher.MsgSendMessage(m_teacher.newMessage(im::Conv::user(id), message.element));
        });
        QObject::connect(&m_pupil, &IMSDK::RecvNewMsg, [this](const im::Message &message) {
            if (message.sender.id == m_teachersId)
                m_answer = textOf(message);
        });
        m_pupil.Login({pupil.id}, [=] { return pupil.signature; });
        m_teacher.Login({teacher.id}, [=] { return teacher.signature; });
        EXPECT_TRUE(eventually([this] { return m_pupil.isSignedIn() && m_teacher.isSignedIn(); }));
        using namespace QK::Piano::Communication::Models;
        m_teachersPiano.send(Instruct_Ids(ConInstructEnum::DelayCheck, std::vector<uint16_t>{1}));
        EXPECT_TRUE(m_teachersPiano.next(ConInstructEnum::DelayCheckOK)) << "the relay knows it from here on";
    }

    void goOnFor(int seconds)
    {
        for (const QDeadlineTimer end(seconds * 1000); !end.hasExpired();) {
            ask("page", [] {
                const auto page = HttpApi::GetPubList({1, 20}, int(SearchTypeEnum::全部));
                return page && page->Code == 0 && !page->Data->isEmpty();
            });
            ask("message", [this] {
                const QString text = QStringLiteral("第%1句").arg(++m_said);
                m_pupil.MsgSendMessage(m_pupil.newMessage(im::Conv::user(m_teachersId), typed(text)));
                return eventually([&] { return m_answer == text; });
            });
            ask("key", [this] {
                using namespace QK::Piano::Communication::Models;
                const Instruct key =
                    Instruct_LiveKeys(ConInstructEnum::AcquisitionKey, std::vector<LiveKey>{{uint16_t(m_said), 0, 40, 300}});
                m_ownPiano.send(key);
                const auto heard = m_teachersPiano.next();
                return heard && heard->InstructData() == key.InstructData();
            });
            eventually([pause = QDeadlineTimer(30)] { return pause.hasExpired(); });
        }
    }

    /// Expects that all requests were served. Half of each kind were within the time that this gives.
    double typicalMs()
    {
        double slowest = 0;
        for (auto &[kind, times] : m_times) {
            EXPECT_EQ(m_failed[kind], 0) << "of " << times.size() << ' ' << kind << "s";
            std::ranges::sort(times);
            const double half = times[times.size() / 2];
            std::printf("  %4zu x %-8s half within %.1f ms, all within %.1f ms\n", times.size(), kind.c_str(), half,
                        times.back());
            slowest = std::max(slowest, half);
        }
        return slowest;
    }

private:
    template <class Request> void ask(const char *kind, Request request)
    {
        QElapsedTimer since;
        since.start();
        m_failed[kind] += !request();
        m_times[kind].push_back(double(since.nsecsElapsed()) / 1e6);
    }

    const QString m_teachersId;
    IMSDK m_pupil, m_teacher;
    peers::Caller m_ownPiano, m_teachersPiano;
    QString m_answer;
    int m_said = 0;
    std::map<std::string, std::vector<double>> m_times;
    std::map<std::string, int> m_failed;
};

// What the hostile user does on one of his lines ends with the test.
bool isOver() { return base::CancelToken::current().cancelled(); }
void pause(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

/// A connection of somebody who reads no answer and waits for nobody.
class Line {
public:
    explicit Line(int port) : m_socket(peers::opened(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), "socket"))
    {
        const timeval patience{0, 100'000};
        ::setsockopt(m_socket, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
        const auto address = peers::addressOf("127.0.0.1", uint16_t(port));
        m_isOpen = ::connect(m_socket, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0;
    }
    /// False when the other side has closed, or all is over.
    bool send(std::string_view bytes)
    {
        while (m_isOpen && !bytes.empty() && !isOver()) {
            forgetAnswers();
            const auto sent = ::send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            m_isOpen = m_isOpen && (sent >= 0 || errno == EAGAIN);
            bytes.remove_prefix(size_t(std::max<ssize_t>(sent, 0)));
        }
        return m_isOpen && !isOver();
    }
    void forgetAnswers()
    {
        char block[64 << 10];
        ssize_t got = 0;
        while ((got = ::recv(m_socket, block, sizeof block, MSG_DONTWAIT)) > 0) {
        }
        m_isOpen = m_isOpen && got < 0 && errno == EAGAIN;
    }
    bool isOpen() const { return m_isOpen; }

private:
    const peers::Fd m_socket;
    bool m_isOpen = false;
};

/// What the hostile user does on each of his lines, over and over.
struct Hostility {
    const char *name;
    int lines;
    std::function<void(const Programs &, const Account &)> act;
};

std::string requestHead(const std::string &start, const std::string &token, size_t bodyBytes = 0)
{
    return start + " HTTP/1.1\r\nHost: 127.0.0.1\r\nContent-Type: application/json\r\nContent-Length: "
           + std::to_string(bodyBytes) + (token.empty() ? "" : "\r\nAuthorization: " + token) + "\r\n\r\n";
}

// All but the last byte of the longest body that any call takes, held for as long as the server lets it.
void holdBody(const Programs &programs, const std::string &token)
{
    static const std::string block(1 << 20, ' ');
    Line line(programs.serverPort);
    line.send(requestHead("POST /api/CreativeCenter/Add", token, 32 << 20));
    for (int sent = 1; sent < 32 && line.send(block); ++sent) {
    }
    line.send(std::string_view(block).substr(1));
    while (line.isOpen() && !isOver()) {
        pause(10);
        line.forgetAnswers();
    }
}

void sendPackets(const Programs &programs, const Account &account, const std::string &packets, int pauseMs)
{
    Line line(programs.messagingPort);
    line.send(R"(CONNECT {"headers":true,"jwt":")" + account.signature.Sig.toStdString() + "\"}\r\n");
    while (line.send(packets))
        pause(pauseMs);
}

std::string packet(const Account &account, const std::string &replyTo, size_t padding = 0)
{
    const std::string body = R"({"client":"x","number":1,"padding":")" + std::string(padding, 'x') + "\"}";
    return "PUB ask." + account.id.toStdString() + ".hello " + replyTo + ' ' + std::to_string(body.size()) + "\r\n" + body
           + "\r\n";
}

// Not through HttpApi: it would send the honest user's token along, and the server gives each user few turns at once.
void logIn(const Programs &programs, const Account &account)
{
    constexpr int Slot = 1;
    const QString seconds = QString::number(QDateTime::currentSecsSinceEpoch());
    const LoginUser user{Password, account.telephone, QK::Helper::AESHelper::EncryptToBase64(account.telephone + seconds, Slot)};
    const QString url =
        QStringLiteral("http://127.0.0.1:%1/api/UserRL/Login/%2/%3").arg(programs.serverPort).arg(Slot).arg(seconds);
    const HttpReply reply =
        exchange({.url = url.toLatin1(), .headers = {"Content-Type: application/json"}, .body = toJsonText(user)});
    EXPECT_TRUE(isOver() || reply.body.contains("PAUser")) << reply.body.toStdString();
}

const std::vector<Hostility> hostilities{
    {"ReplySubjects", 1,
     [](auto &programs, auto &account) {
         std::string packets;
         for (const char *replyTo : {"to.1\r.x", "\r\r", "$JS.ACK.a\rb", "_R_.a\rb"})
             packets += packet(account, replyTo);
         sendPackets(programs, account, packets, 5);
     }},
    {"Packets", 3,
     [](auto &programs, auto &account) {
         std::string packets = packet(account, "to.1.re.x", 60'000);
         for (int i = 0; i < 1000; ++i)
             packets += packet(account, "to.1.re.x");
         sendPackets(programs, account, packets, 0);
     }},
    {"BodiesWithoutToken", 40, [](auto &programs, auto &) { holdBody(programs, ""); }},
    {"BodiesWithToken", 40, [](auto &programs, auto &account) { holdBody(programs, account.token); }},
    {"LogIns", 32, logIn},
    {"Requests", 8,
     [](auto &programs, auto &account) {
         std::string requests;
         for (int i = 0; i < 100; ++i)
             requests += requestHead("GET /api/UserInfo", account.token);
         for (Line line(programs.serverPort); line.send(requests);) {
         }
     }},
    {"Frames", 4,
     [](auto &programs, auto &) {
         using namespace std::string_view_literals;
         Line line(programs.relayPort);
         for (const auto frame : {"\xff\xc0\x04\0\1\2\3"sv, "\xff\xc0\x08\0\1\0\0\0\x5a\1\x2c"sv, "\xff\xe6\x01\5"sv,
                                  "\0\xff\x10\0\xff\xff\xff"sv, "\xff\xc0\xff\0"sv})
             line.send(frame);
     }},
};

class Strangers : public testing::TestWithParam<const char *> {
protected:
    static void SetUpTestSuite()
    {
        Debugger::collect(true); // the web client logs each answer
        programs = std::make_unique<Programs>();
        QK::Helper::AESHelper::loadKeys(programs->folder.filePath("server/keys.txt").toStdString());
        HttpApi::configure(QStringLiteral("http://127.0.0.1:%1/").arg(programs->serverPort));
    }
    static void TearDownTestSuite() { programs.reset(); }
    static inline std::unique_ptr<Programs> programs;
};

}

TEST_P(Strangers, KeepNobodyOut)
{
    const int seconds = qEnvironmentVariableIntValue("QF_STRANGERS_SECONDS");
    const Account hostile("13800000005"), pupil("13800000003"), teacher("13800000001");
    Honest honest(pupil, teacher, programs->relayPort);
    const MemoryGrowth memory(programs->server.id());
    {
        std::vector<std::jthread> lines;
        base::CancelToken over;
        const auto keepAt = [&](const Hostility &hostility) {
            const base::CancelScope scope(over);
            ::setpriority(PRIO_PROCESS, id_t(::gettid()), 19); // his machine would be another one
            for (; !isOver(); pause(10))
                hostility.act(*programs, hostile);
        };
        for (const Hostility &hostility : hostilities)
            if (GetParam() == std::string("AllAtOnce") || GetParam() == std::string(hostility.name))
                for (int line = 0; line < hostility.lines; ++line)
                    lines.emplace_back(keepAt, std::cref(hostility));
        honest.goOnFor(std::max(seconds, 1));
        over.cancel();
    }
    const double typicalMs = honest.typicalMs();
    std::printf("  web server: %d MB more\n", memory.mb());
    EXPECT_LT(memory.mb(), 1000);
    if (seconds > 0) {
        EXPECT_LT(typicalMs, 100);
    }
}

INSTANTIATE_TEST_SUITE_P(, Strangers,
                         testing::Values("ReplySubjects", "Packets", "BodiesWithoutToken", "BodiesWithToken", "LogIns",
                                         "Requests", "Frames", "AllAtOnce"),
                         [](const auto &info) { return std::string(info.param); });
