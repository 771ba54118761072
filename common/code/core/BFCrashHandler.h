#pragma once

#include <cstdint>
#include <iosfwd>
#include <string>

struct CrashContext;
struct CrashInfo;

// Writes a minidump and a text report beside the program: what failed, where and on which machine.
class BFCrashHandler {
public:
    // Acts only once per process. Returns 0, so that the fault takes its normal course, or ends the process
    // if the command line contains "quitonexception".
    static int Handle(const CrashInfo& info, const std::string& place, const std::string& reportFile);

    static const char* ExceptionName(std::uint32_t code);
    static void WriteStackTrace(std::ostream& out, const CrashContext* context); // null: the calling thread
    static void WriteCurrentStackTrace();                                        // writes to the main log
    static void WriteEnvironment(std::ostream& out); // environment variables about the processor
};
