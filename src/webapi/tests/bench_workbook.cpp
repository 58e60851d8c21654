#include "webapi/ExcelAccess.h"

#include <benchmark/benchmark.h>

// 5,000 works of 16 columns: opened, one more row written, saved.
static void workbookOf5000Rows(benchmark::State &state)
{
    Excels book;
    for (int i = 1; i <= 5000; ++i) {
        CreationsData work;
        work.cre_ID = i;
        work.cre_Name = QStringLiteral("夜曲 %1").arg(i);
        work.cre_Poster = QStringLiteral("/poster/%1.jpg").arg(i);
        ExcelAccess::AddRow(book, "Sheet11", work);
    }
    const std::string file = book.Save();
    for (auto _ : state) {
        Excels again(file);
        ExcelAccess::AddRow(again, "Sheet11", CreationsData{.cre_ID = 5001});
        benchmark::DoNotOptimize(again.Save());
    }
}
BENCHMARK(workbookOf5000Rows)->Unit(benchmark::kMillisecond);
