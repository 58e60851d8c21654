// The web client beside curl on the same local server, and deciphering beside openssl and gzip. The programs'
// times include their start; "start" rows give that alone.
#include "ScriptedServer.h"
#include "TestKeys.h"
#include "base/Debugger.h"
#include "base/Files.h"
#include "webapi/HttpApi.h"
#include "webapi/ZipHelper.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

using namespace QK::WebAPI::Client;
using QK::Helper::AESHelper;
using QK::Helper::ZipHelper;

namespace {

ScriptedServer &server()
{
    static ScriptedServer *s = [] {
        auto *s = new ScriptedServer(
            [](const ScriptedServer::Request &) { return ScriptedServer::answer(200, R"({"Code":0,"Data":true})"); });
        s->remember = false;
        s->files["/big"] = ScriptedServer::answer(200, std::string(100 << 20, 'x'));
        HttpApi::configure(QString::fromStdString(s->url()));
        Debugger::collect(true);
        return s;
    }();
    return *s;
}

QTemporaryDir &folder()
{
    static QTemporaryDir dir;
    return dir;
}

void program(benchmark::State &state, const std::string &command)
{
    for (auto _ : state)
        if (std::system(command.c_str()) != 0)
            state.SkipWithError("failed");
}

void clientSmall(benchmark::State &state)
{
    server();
    for (auto _ : state)
        for (int i = 0; i < 1000; ++i)
            if (HttpApi::Get("/Music/Info/1").isEmpty())
                state.SkipWithError("failed");
}
void curlSmall(benchmark::State &state)
{
    program(state, "curl -s -o /dev/null '" + server().url("/api/Music/Info/[1-1000]") + "'");
}

void clientBig(benchmark::State &state)
{
    server();
    for (auto _ : state)
        if (!HttpApi::DownBytes("big"))
            state.SkipWithError("failed");
}
void clientBigNowhere(benchmark::State &state)
{
    struct Nowhere : QIODevice {
        qint64 readData(char *, qint64) override { return -1; }
        qint64 writeData(const char *, qint64 size) override { return size; }
    } nowhere;
    nowhere.open(QIODevice::WriteOnly | QIODevice::Unbuffered);
    HttpRequest request;
    request.url = QByteArray::fromStdString(server().url("/big"));
    request.maxBytes = 1 << 30;
    request.to = &nowhere;
    for (auto _ : state)
        if (exchange(request).status != 200)
            state.SkipWithError("failed");
}
void clientBigFile(benchmark::State &state)
{
    server();
    for (auto _ : state)
        if (!HttpApi::DownFile("big", folder().filePath("big")))
            state.SkipWithError("failed");
}
void curlBig(benchmark::State &state) { program(state, "curl -s -o /dev/null " + server().url("/big")); }
void curlBigFile(benchmark::State &state)
{
    const std::string path = folder().filePath("curl").toStdString();
    program(state, "curl -s -o " + path + " " + server().url("/big") + " && sync " + path); // ours is on the disk, too
}
void curlStart(benchmark::State &state) { program(state, "curl --version > /dev/null"); }

// A score of about 1 MB that packs like one.
QByteArray score()
{
    std::mt19937 random(3);
    QByteArray text;
    while (text.size() < 1 << 20)
        text += "<note><pitch><step>" + QByteArray(1, char('A' + random() % 7)) + "</step><octave>"
                + QByteArray::number(uint(random() % 8)) + "</octave></pitch><duration>" + QByteArray::number(uint(random() % 64))
                + "</duration></note>\n";
    return text;
}

void clientDecipher(benchmark::State &state)
{
    loadTestKeys();
    const QByteArray file = AESHelper::Encrypt(ZipHelper::GZipCompress(score()), 5);
    for (auto _ : state)
        benchmark::DoNotOptimize(ZipHelper::GZipDeCompress(AESHelper::Decrypt(file, 5)));
}
void programsDecipher(benchmark::State &state)
{
    const auto [key, iv] = AESHelper::GenerateKeyAndIV("phrase");
    const QByteArray file = AESHelper::crypt(ZipHelper::GZipCompress(score()), key, iv, true);
    const std::string path = folder().filePath("score").toStdString();
    base::writeFile(path, {file.constData(), size_t(file.size())});
    program(state, "openssl enc -d -aes-256-cbc -K " + key.toHex().toStdString() + " -iv " + iv.toHex().toStdString() + " -in "
                       + path + " | gzip -dc > /dev/null");
}
void programsStart(benchmark::State &state) { program(state, "openssl version > /dev/null | gzip --version > /dev/null"); }

}

#define ROW(function, name) BENCHMARK(function)->Name(name)->Unit(benchmark::kMillisecond)->UseRealTime()
ROW(clientSmall, "1000 small GETs, client");
ROW(curlSmall, "1000 small GETs, curl");
ROW(clientBig, "100 MB to memory, client");
ROW(clientBigNowhere, "100 MB to nowhere, client");
ROW(curlBig, "100 MB to nowhere, curl");
ROW(clientBigFile, "100 MB to disk, client");
ROW(curlBigFile, "100 MB to disk, curl");
ROW(curlStart, "start, curl");
ROW(clientDecipher, "1 MB score, client");
ROW(programsDecipher, "1 MB score, openssl and gzip");
ROW(programsStart, "start, openssl and gzip");

BENCHMARK_MAIN();
