#include "common/code/core/BFCrashHandler.h"

#include "common/code/core/BFLog.h"
#include "platform/os/System.h"
#include "platform/os/TestFolder.h"

#include <csignal>
#include <cstdlib>
#include <gmock/gmock.h>

namespace {

struct Case {
    std::string name;
    int status; // signal that ends the process, or 0
    std::vector<std::string> texts;
    std::string build = {}; // folder of another build to use
};
const Case kCases[] = {
    {"write",
     SIGSEGV,
     {"crashing caused an Access Violation in module crashing at ",
      "Exception handler called in Main Thread.\r\n",
      "Write to location 00000000 caused an access violation.\r\n", "WriteNull(), Crashing.cpp, line ",
      "/crashing, loaded at 0x"}},
    {"call",
     SIGSEGV,
     {"in module Unknown at ", "Read from location 00000000 caused an access violation.\r\n", "EIP=00000000 ",
      "EIP:\r\n?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? ?? \r\n", "CallNull(), Crashing.cpp, line "}},
    {"divide", SIGFPE, {"caused an Integer Divide by Zero in ", "DivideByZero(), "}},
    {"overflow", SIGSEGV, {"caused a Stack Overflow in ", "Recurse(int)"}}, // g++ adds " [clone ...]"
    {"free", SIGABRT, {"FreeTwice(), Crashing.cpp, line "}, "../play/"}, // this build's heap checks catch it
    {"throw", SIGABRT, {"caused a Microsoft C++ Exception in ", "Throw(), "}},
    {"update", SIGSEGV, {"WriteNull(), Crashing.cpp, line "}},
    {"quitonexception", 0, {"caused an access violation", "WriteNull(), "}},
};

} // namespace

// Runs tools/Crashing.cpp in a folder of its own, as the report is written beside the program.
TEST(BFCrashHandler, ReportDescribesTheFault)
{
    const TestFolder folder;
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        std::filesystem::copy_file(GetProgramFolder() + c.build + "crashing", "crashing",
                                   std::filesystem::copy_options::overwrite_existing);
        const std::string command =
            "ulimit -c 0; ulimit -s 1024; unset DISPLAY WAYLAND_DISPLAY; exec ./crashing " + c.name +
            " >log 2>&1";
        EXPECT_EQ(std::system(command.c_str()), c.status) << TestFolder::Read("log");
        const std::string report = TestFolder::Read("crashing.crash");
        for (const std::string& text : c.texts) {
            EXPECT_THAT(report, testing::HasSubstr(text));
        }
        EXPECT_EQ(report.find("caused an access violation") != std::string::npos,
                  report.find("caused an Access Violation") != std::string::npos);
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
