#pragma once

#include <cstdint>
#include <iosfwd>
#include <string>

struct CrashContext;
struct CrashInfo;

// Tells what failed, where and on which machine: a minidump and a text report beside the program.
class BFCrashHandler {
public:
    // Acts once in a process. Answers 0: the fault then takes its normal course. Ends the process itself when
    // the command line contains "quitonexception".
    static int Handle(const CrashInfo& info, const std::string& place, const std::string& reportFile);

    static const char* ExceptionName(std::uint32_t code);
    static void WriteStackTrace(std::ostream& out, const CrashContext* context); // null: the calling thread
    static void WriteCurrentStackTrace();                                        // to the main log
    static void WriteEnvironment(std::ostream& out); // what it tells of the processor, between two lines
};
