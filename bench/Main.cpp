#include "common/code/core/BFLog.h"
#include "platform/os/System.h"

#include <benchmark/benchmark.h>
#include <filesystem>

int main(int argc, char** argv)
{
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) {
        return 1;
    }
    // Some benchmarks load data from the project's folder. The program is in its build/play.
    std::filesystem::current_path(GetProgramFolder() + "../..");
    BFLog::Create(BFLog::kMain)->SetEcho(false); // print only the results
    benchmark::RunSpecifiedBenchmarks();
}
