// A record of two hours and 50,000 keys: from its button, and from a seek, until the piano has been started.
#include "teaching/records/NowPerson.h"
#include "teaching/rooms/tests/Classroom.h"

#include <benchmark/benchmark.h>

#include <ctime>

/// The argument says whether the record is closed (one enciphered file) or open (720 batches).
static void openAndSeek(benchmark::State &state)
{
    constexpr int KeyCount = 50000, Batches = 720;
    Classroom school({.telephone = Classroom::Child});
    school.openRoom();
    const auto record = Classroom::record({});
    for (int batch = 0; batch < Batches; ++batch) {
        Classroom::Keys keys;
        for (int id = batch * KeyCount / Batches; id < (batch + 1) * KeyCount / Batches; ++id)
            keys.push_back({uint16_t(id), uint32_t(id * 144), uint8_t(1 + id / 2 % 88), uint16_t(id % 2 ? 0 : 90)});
        Classroom::HttpApi::SavePracticerRecord(record, keys, 0);
    }
    if (state.range(0))
        Classroom::HttpApi::SavePracticerRecordFile(record.Id);
    std::atomic<int> starts = 0;
    const auto receives = school.connectPiano().Receives.subscribe(
        [&](auto &frame) { starts += frame.InstructType() == QK::Piano::Communication::Models::ConInstructEnum::LiveStart; });
    NowPerson::openForPupil(Classroom::Group);
    school.waitFor("回放");
    school.settle();

    const auto measure = [&](const std::string &name, auto action) {
        const int before = starts;
        const auto cpu = std::clock();
        QElapsedTimer wall;
        wall.start();
        action();
        school.waitFor([&] { return starts > before; }, 0);
        school.frame(0);
        state.counters[name + "_ms"] = double(wall.nsecsElapsed()) / 1e6;
        state.counters[name + "_cpu_ms"] = 1000.0 * double(std::clock() - cpu) / CLOCKS_PER_SEC;
    };
    for (auto _ : state) {
        measure("open", [&] { school.script<NowPerson>()->ListeningEvent(0); });
        measure("seek", [&] { school.script<Practice_Room>()->seek(7000000); });
    }
    state.counters["keys"] = double(school.script<Practice_Room>()->keys().liveKeys().size());
}
BENCHMARK(openAndSeek)->Arg(0)->Arg(1)->Iterations(1)->Unit(benchmark::kMillisecond);
