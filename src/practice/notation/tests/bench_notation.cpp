#include "Samples.h"
#include "practice/notation/Painter.h"

#include <QGuiApplication>
#include <QPainter>
#include <benchmark/benchmark.h>

namespace {

using namespace notation;
using namespace writing;

/// As the staff screen does it: for the room of one row on a phone.
void readAndFit(benchmark::State &state)
{
    const string text = etude(int(state.range()));
    for (auto _ : state)
        benchmark::DoNotOptimize(fit(read(text), 2500, 480, 25, false));
}
BENCHMARK(readAndFit)->Arg(5'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

/// A whole row of sixteenths, or one tile of it, which is what a struck key repaints.
void paintRow(benchmark::State &state)
{
    const Fitted fitted = fit(read(etude(200)), 2500, 480, 25, false);
    QImage image(int(state.range()), 480, QImage::Format_ARGB32_Premultiplied);
    for (auto _ : state) {
        image.fill(Qt::transparent);
        QPainter painter(&image);
        paint(painter, fitted.layout.rows()[1].shapes, {{0, 100}, fitted.spacePx, image.rect()},
              [](const Shape &) { return QColor(Qt::black); });
    }
}
BENCHMARK(paintRow)->Arg(2500)->Arg(256)->Unit(benchmark::kMillisecond);

}

int main(int argc, char **argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
