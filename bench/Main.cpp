#include "common/code/core/BFLog.h"

#include <benchmark/benchmark.h>
#include <filesystem>

int main(int argc, char** argv)
{
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv)) {
        return 1;
    }
    // Some take their data from the project's folder.
    std::filesystem::current_path(std::filesystem::path(__FILE__).parent_path().parent_path());
    BFLog::Create(BFLog::kMain)->SetEcho(false); // only figures are printed
    benchmark::RunSpecifiedBenchmarks();
}
