#include "common/code/core/BFCrashHandler.h"

#include "common/code/core/BFLog.h"
#include "platform/os/Crash.h"
#include "platform/os/System.h"
#include "platform/os/TestFolder.h"

#include <csignal>
#include <cstdlib>
#include <gmock/gmock.h>
#include <stdexcept>

namespace {

#define CRASHES __attribute__((noinline, no_sanitize("undefined")))

CRASHES void WriteNull()
{
    volatile int* volatile nowhere = nullptr;
    *nowhere = 1;
}

CRASHES void CallNull()
{
    void (*volatile nothing)() = nullptr;
    nothing();
    asm volatile(""); // keeps the call from becoming a jump
}

CRASHES void DivideByZero()
{
    volatile int one = 1;
    volatile int zero = 0;
    one = one / zero;
}

CRASHES int Recurse(int depth)
{
    volatile char room[1000];
    room[0] = char(depth);
    return depth < 0 ? 0 : Recurse(depth + 1) + room[0];
}

void OverflowStack()
{
    Recurse(0);
}

CRASHES void Throw()
{
    throw std::runtime_error("nobody catches this");
}

struct Case {
    std::string name;
    void (*crash)();
    int status; // of the ended process: the signal
    std::vector<std::string> texts;
};
const Case kCases[] = {
    {"write",
     WriteNull,
     SIGSEGV,
     {"crashing caused an Access Violation in module crashing at ",
      "Exception handler called in Main Thread.\r\n",
      "Write to location 00000000 caused an access violation.\r\n",
      "WriteNull(), BFCrashHandlerTest.cpp, line ", "/crashing, loaded at 0x"}},
    {"call",
     CallNull,
     SIGSEGV,
     {"in module Unknown at ", "Read from location 00000000 ", "EIP=00000000 ",
      "EIP:\r\n?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? \r\n",
      "CallNull(), BFCrashHandlerTest.cpp, line "}},
    {"divide", DivideByZero, SIGFPE, {"caused an Integer Divide by Zero in ", "DivideByZero(), "}},
    {"overflow", OverflowStack, SIGSEGV, {"caused a Stack Overflow in ", "Recurse(int), "}},
    {"throw", Throw, SIGABRT, {"caused a Microsoft C++ Exception in ", "Throw(), "}},
    {"quitonexception", WriteNull, 0, {"WriteNull(), "}},
};

} // namespace

// The test starts a copy of its own program that crashes, because the report lies beside the program.
TEST(BFCrashHandler, ReportTellsWhatFailed)
{
    if (const char* const name = std::getenv("BRIMWALL_TEST_CRASH")) {
        InstallCrashHandler(
            [](const CrashInfo& info) { BFCrashHandler::Handle(info, "Main Thread", "crashing.crash"); });
        std::ranges::find(kCases, name, &Case::name)->crash();
        std::_Exit(99); // never on to the code that starts copies
    }
    const TestFolder folder;
    const std::string program = folder.GetPath() + "crashing";
    std::filesystem::copy_file(GetProgramPath(), program);
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        const std::string command =
            "ulimit -c 0; ulimit -s 1024; unset DISPLAY WAYLAND_DISPLAY; export BRIMWALL_TEST_CRASH=" +
            c.name + "; exec " + program +
            " --gtest_filter=BFCrashHandler.ReportTellsWhatFailed --gtest_catch_exceptions=0 " + c.name +
            " >log 2>&1";
        EXPECT_EQ(std::system(command.c_str()), c.status);
        const std::string report = TestFolder::Read("crashing.crash");
        for (const std::string& text : c.texts) {
            EXPECT_THAT(report, testing::HasSubstr(text));
        }
        EXPECT_EQ(report.find("caused an access violation") != std::string::npos,
                  c.crash == WriteNull || c.crash == CallNull);
        EXPECT_GT(std::filesystem::file_size("brimwall.mdmp"), 5000u);
        std::filesystem::remove("crashing.crash");
        std::filesystem::remove("brimwall.mdmp");
    }
}

TEST(BFCrashHandler, CurrentStackGoesToTheMainLog)
{
    static std::string logged;
    BFLog* const log = BFLog::Create(BFLog::kMain);
    log->SetEcho(false);
    log->SetCallback([](const std::string& text) { logged = text; });
    BFCrashHandler::WriteCurrentStackTrace();
    EXPECT_THAT(logged, testing::HasSubstr(
                            "CurrentStackGoesToTheMainLog_Test::TestBody(), BFCrashHandlerTest.cpp, "));
}
