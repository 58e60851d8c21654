// From a send to the receiver's event: alone, to a large group, and beside a user who floods the service.
#include "Rig.h"

#include <benchmark/benchmark.h>

static void deliverOne(benchmark::State &state, Client &sender, Client &receiver, const im::Conv &conv)
{
    double worstMs = 0;
    for (auto _ : state) {
        QElapsedTimer since;
        since.start();
        const auto before = receiver.heard.size();
        sender.MsgSendMessage(sender.newMessage(conv, typed("你好")));
        eventually([&] { return receiver.heard.size() > before; });
        worstMs = std::max(worstMs, double(since.nsecsElapsed()) / 1e6);
    }
    state.counters["worst_ms"] = worstMs;
}

static void toOneUser(benchmark::State &state)
{
    Rig rig;
    Client one(rig, "1"), two(rig, "2");
    deliverOne(state, one, two, im::Conv::user("2"));
}
BENCHMARK(toOneUser)->Iterations(500)->UseRealTime()->Unit(benchmark::kMillisecond);

static void toAGroupOf200(benchmark::State &state)
{
    Rig rig;
    QStringList members;
    for (int id = 3; id <= 200; ++id)
        members += Client(rig, QString::number(id)).userid();
    Client one(rig, "1"), two(rig, "2");
    one.create("chat1", members + QStringList{"2"});
    deliverOne(state, one, two, im::Conv::group("1chat1"));
}
BENCHMARK(toAGroupOf200)->Iterations(100)->UseRealTime()->Unit(benchmark::kMillisecond);

static void besideAFlood(benchmark::State &state)
{
    Rig rig(50);
    Client one(rig, "1"), two(rig, "2");
    RawClient flooder(rig.ticket("3"), "to.3.>");
    std::jthread flood([&](std::stop_token stop) {
        while (!stop.stop_requested())
            flooder.link.publish("ask.3.hello", R"({"client":"raw"})", "to.3.re.raw.1");
    });
    std::this_thread::sleep_for(std::chrono::seconds(2));
    deliverOne(state, one, two, im::Conv::user("2"));
}
BENCHMARK(besideAFlood)->Iterations(200)->UseRealTime()->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
