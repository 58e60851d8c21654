#include "Broker.h"

#include "base/Files.h"
#include "base/Guarded.h"
#include "peers/server/Api.h"
#include "peers/server/HttpServer.h"
#include "peers/server/MessagingTokens.h"

#include <QJsonDocument>
#include <QStandardPaths>
#include <QUrl>

#include <csignal>
#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace messaging {

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using server::MessagingTokens;

namespace {

// The broker writes a line for each forbidden packet, so any user could fill the disk. It goes on when its log is full.
constexpr rlimit MaxLog{4 << 20, 4 << 20};

QByteArray contentOf(const fs::path &file) { return QByteArray::fromStdString(base::readFile(file).value_or("")); }

// The child dies with the thread that calls this.
pid_t spawnTied(std::vector<std::string> words, const fs::path &log)
{
    std::vector<char *> arguments;
    for (auto &word : words)
        arguments.push_back(word.data());
    arguments.push_back(nullptr);
    const pid_t parent = ::getpid(), child = ::fork();
    if (child != 0)
        return child;
    ::prctl(PR_SET_PDEATHSIG, SIGKILL);
    ::setpgid(0, 0); // Ctrl-C is for its parent to handle
    ::dup2(::open("/dev/null", O_RDONLY), STDIN_FILENO);
    ::dup2(::open(log.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600), STDOUT_FILENO);
    ::dup2(STDOUT_FILENO, STDERR_FILENO);
    ::close_range(3, ~0U, 0);
    ::setrlimit(RLIMIT_FSIZE, &MaxLog);
    if (::getppid() == parent)
        ::execv(arguments[0], arguments.data());
    ::_exit(127);
}

}

Broker::Broker(Options options) : m_options(std::move(options))
{
    const bool isTold = m_options.host != u"127.0.0.1";
    if (isTold && m_options.certificate.empty())
        throw std::runtime_error("any name but 127.0.0.1 needs TLS: give a certificate and its key");
    if (!isTold && !m_options.ip.isEmpty() && m_options.ip != m_options.host)
        throw std::runtime_error("to listen on another address, give the name under which it is reached");
    if (const auto secret = MessagingTokens::secretFile(m_options.data); !fs::exists(secret))
        base::writeFile(secret, server::randomText(32).toStdString(), true);
    if (!m_options.certificate.empty())
        server::keepCertificate(m_options.certificate, m_options.key, certificateFile());

    std::promise<void> ready;
    auto outcome = ready.get_future();
    m_thread = std::thread(&Broker::supervise, this, std::move(ready));
    try {
        outcome.get();
    } catch (...) {
        m_thread.join();
        throw;
    }
}

Broker::~Broker()
{
    m_ending = true;
    kill();
    m_thread.join();
}

void Broker::kill()
{
    if (const int process = m_process; process > 0)
        ::kill(process, SIGKILL);
}

void Broker::renewCertificate()
{
    server::keepCertificate(m_options.certificate, m_options.key, certificateFile());
    if (const int process = m_process; process > 0)
        ::kill(process, SIGHUP);
}

void Broker::supervise(std::promise<void> ready)
{
    auto startAnywhere = [this] {
        const int last = QUrl(QString::fromUtf8(contentOf(MessagingTokens::addressFile(m_options.data)))).port(0);
        return m_options.port ? start(m_options.port) : (last > 0 && start(last)) || start(-1);
    };
    try {
        if (!startAnywhere())
            throw std::runtime_error("nats-server did not start; see " + (m_options.data / "nats.log").string());
    } catch (...) {
        return ready.set_exception(std::current_exception());
    }
    ready.set_value();
    for (reap(); !m_ending; reap()) {
        std::this_thread::sleep_for(200ms);
        guarded("starting the broker again", startAnywhere);
    }
}

void Broker::reap()
{
    if (m_ending)
        kill();
    if (m_process > 0)
        ::waitpid(m_process, nullptr, 0);
    m_process = 0;
}

bool Broker::start(int port)
{
    const fs::path &data = m_options.data;
    const bool secure = !m_options.certificate.empty();
    QByteArray configuration = "listen: \"" + (m_options.ip.isEmpty() ? m_options.host : m_options.ip).toUtf8() + ':'
                               + QByteArray::number(port) + "\"\nmax_payload: 8MB\nping_interval: \"20s\"\n"
                               + MessagingTokens(contentOf(MessagingTokens::secretFile(data))).trust();
    if (secure) {
        const QByteArray file = server::api::toJsonText(QString::fromStdString(fs::absolute(certificateFile())));
        // By its own limit of two seconds, nobody gets in over a line that takes a second there and back.
        configuration += "tls { timeout: 5, cert_file: " + file + ", key_file: " + file + " }\n";
    }
    base::writeFile(data / "nats.conf", configuration.toStdString(), true);
    fs::remove_all(data / "ports");
    fs::create_directory(data / "ports");

    const QString found = QStandardPaths::findExecutable(QStringLiteral("nats-server"));
    const std::string program = found.isEmpty() ? "/usr/sbin/nats-server" : found.toStdString();
    m_process = spawnTied({program, "-c", data / "nats.conf", "--ports_file_dir", data / "ports"}, data / "nats.log");
    const fs::path ports = data / "ports" / ("nats-server_" + std::to_string(m_process) + ".ports");
    for (const auto end = std::chrono::steady_clock::now() + 60s; m_process > 0; std::this_thread::sleep_for(5ms)) {
        if (const int bound = QUrl(QJsonDocument::fromJson(contentOf(ports))[u"nats"][0].toString()).port(0); bound > 0) {
            m_port = bound;
            const auto address = QStringLiteral("%1://%2:%3").arg(secure ? "tls" : "nats", m_options.host).arg(bound);
            base::writeFile(MessagingTokens::addressFile(data), address.toStdString());
            return true;
        }
        if (m_ending || std::chrono::steady_clock::now() > end)
            kill();
        if (::waitpid(m_process, nullptr, WNOHANG) != 0)
            m_process = 0;
    }
    return false;
}

}
