#include "common/code/core/BFCrashHandler.h"

#include "common/code/core/BFLog.h"
#include "platform/os/Crash.h"
#include "platform/os/Files.h"
#include "platform/os/System.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <thread>

namespace {

namespace fs = std::filesystem;

constexpr std::uint32_t kAccessViolation = 0xC0000005;
constexpr int kProcessorType = 8664; // the usual number for 64-bit x86
constexpr std::size_t kLongestLine = 1024;

struct Exception {
    std::uint32_t code;
    const char* name;
};
constexpr Exception kExceptions[] = {
    {0x40010005, "a Control-C"},
    {0x40010008, "a Control-Break"},
    {0x80000002, "a Datatype Misalignment"},
    {0x80000003, "a Breakpoint"},
    {kAccessViolation, "an Access Violation"},
    {0xC0000006, "an In Page Error"},
    {0xC0000017, "a No Memory"},
    {0xC000001D, "an Illegal Instruction"},
    {0xC0000025, "a Noncontinuable Exception"},
    {0xC0000026, "an Invalid Disposition"},
    {0xC000008C, "a BFArray Bounds Exceeded"},
    {0xC000008D, "a Float Denormal Operand"},
    {0xC000008E, "a Float Divide by Zero"},
    {0xC000008F, "a Float Inexact Result"},
    {0xC0000090, "a Float Invalid Operation"},
    {0xC0000091, "a Float Overflow"},
    {0xC0000092, "a Float Stack Check"},
    {0xC0000093, "a Float Underflow"},
    {0xC0000094, "an Integer Divide by Zero"},
    {0xC0000095, "an Integer Overflow"},
    {0xC0000096, "a Privileged Instruction"},
    {0xC00000FD, "a Stack Overflow"},
    {0xC0000142, "a DLL Initialization Failed"},
    {0xE06D7363, "a Microsoft C++ Exception"},
};

__attribute__((format(printf, 2, 3))) void Print(std::ostream& out, const char* format, ...)
{
    std::array<char, kLongestLine + 1> line;
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line.data(), line.size(), format, arguments);
    va_end(arguments);
    out << line.data();
}

std::string OrUnknown(const std::string& text)
{
    return text.empty() ? "Unknown" : text;
}

// "12/31/2006 23:59:58", local time, in steps of two seconds
std::string FormatTime(std::time_t seconds)
{
    const std::tm time = *std::localtime(&seconds);
    std::array<char, 64> text;
    std::snprintf(text.data(), text.size(), "%d/%d/%d %02d:%02d:%02d", time.tm_mon + 1, time.tm_mday,
                  time.tm_year + 1900, time.tm_hour, time.tm_min, time.tm_sec & ~1);
    return text.data();
}

void WriteSummary(std::ostream& out, const CrashInfo& info, const std::string& place,
                  const std::vector<CrashModule>& modules)
{
    const fs::path program = GetProgramPath();
    const auto module = std::ranges::find_if(modules, [&](const CrashModule& candidate) {
        return info.instruction >= candidate.start && info.instruction < candidate.end;
    });
    const std::string moduleName = module == modules.end() ? "" : fs::path(module->path).filename().string();
    Print(out, "%s caused %s in module %s at %04x:%08lx.\r\n", program.stem().c_str(),
          BFCrashHandler::ExceptionName(info.code), OrUnknown(moduleName).c_str(),
          GetRegisters(*info.context).cs, info.instruction);
    Print(out, "Command Line : %s\r\n", GetCommandLine().c_str());
    Print(out, "Exception handler called in %s.\r\n", place.c_str());
    Print(out, "Error occurred at %s.\r\n", FormatTime(std::time(nullptr)).c_str());
    Print(out, "%s, run by %.199s.\r\n", OrUnknown(program).c_str(), OrUnknown(GetUserName()).c_str());
    Print(out, "%u processor(s), type %d.\r\n", std::thread::hardware_concurrency(), kProcessorType);
    Print(out, "%lu MBytes physical memory.\r\n", (GetPhysicalMemory() + 0xFFFFF) >> 20);
}

void WriteProcessor(std::ostream& out, const CrashInfo& info)
{
    if (info.code == kAccessViolation && info.access) {
        Print(out, "%s location %08lx caused an access violation.\r\n", info.write ? "Write to" : "Read from",
              info.address);
    }
    const CrashRegisters r = GetRegisters(*info.context);
    out << "\r\nRegisters:\r\n";
    Print(out, "EAX=%08lx CS=%04x EIP=%08lx EFLGS=%08x\r\n", r.ax, r.cs, r.ip, r.flags);
    Print(out, "EBX=%08lx SS=%04x ESP=%08lx EBP=%08lx\r\n", r.bx, r.ss, r.sp, r.bp);
    Print(out, "ECX=%08lx DS=%04x ESI=%08lx FS=%04x\r\n", r.cx, r.ds, r.si, r.fs);
    Print(out, "EDX=%08lx ES=%04x EDI=%08lx GS=%04x\r\n", r.dx, r.es, r.di, r.gs);
    out << "Bytes at CS:EIP:\r\n";
    for (std::uint64_t i = 0; i < 16; ++i) {
        std::byte value{};
        if (ReadMemory(info.instruction + i, {&value, 1})) {
            Print(out, "%02x ", std::to_integer<unsigned>(value));
        } else {
            out << "?? ";
        }
    }
}

void WriteModules(std::ostream& out, const std::vector<CrashModule>& modules)
{
    out << "\r\n\tModule list: names, addresses, sizes, time stamps and file times:\r\n";
    for (const CrashModule& module : modules) {
        std::error_code error;
        const std::uintmax_t size = fs::file_size(module.path, error);
        const std::uintmax_t known = error ? 0 : size;
        const std::int64_t time = GetWriteTime(module.path);
        const std::string date = time == 0 ? "" : " - file date is " + FormatTime(time / 1'000'000'000);
        Print(out, "%s, loaded at 0x%08lx - %lu bytes - %08x%s\r\n", module.path.c_str(), module.start, known,
              module.stamp, date.c_str());
    }
}

} // namespace

int BFCrashHandler::Handle(const CrashInfo& info, const std::string& place, const std::string& reportFile)
{
    static std::atomic_flag handled;
    if (handled.test_and_set()) {
        return 0;
    }
    const fs::path folder = GetProgramFolder();
    if (!WriteMinidump(folder / "brimwall.mdmp", info)) {
        std::fputs("Error creating minidump file\n", stderr);
        return 0;
    }
    std::ofstream report(folder / reportFile, std::ios::binary | std::ios::trunc);
    if (!report) {
        std::fputs("Error creating exception report\n", stderr);
        return 0;
    }
    const std::vector<CrashModule> modules = ListModules();
    WriteSummary(report, info, place, modules);
    WriteEnvironment(report);
    WriteProcessor(report, info);
    WriteStackTrace(report, info.context);
    WriteModules(report, modules);
    report.close();

    std::error_code error;
    fs::current_path(folder, error);
    OpenInEditor(folder / reportFile);
    if (GetCommandLine().find("quitonexception") != std::string::npos) {
        std::_Exit(0); // skips exit handlers, as they may use damaged data
    }
    return 0;
}

void BFCrashHandler::WriteEnvironment(std::ostream& out)
{
    const std::string dashes = std::string(86, '-') + '\n';
    out << dashes;
    for (const char* name : {"PROCESSOR_ARCHITECTURE", "PROCESSOR_IDENTIFIER", "PROCESSOR_LEVEL",
                             "PROCESSOR_REVISION", "NUMBER_OF_PROCESSORS"}) {
        if (const char* value = std::getenv(name)) {
            Print(out, "%s: %s\n", name, value);
        }
    }
    out << dashes;
}

const char* BFCrashHandler::ExceptionName(std::uint32_t code)
{
    const auto exception = std::ranges::find(kExceptions, code, &Exception::code);
    return exception == std::end(kExceptions) ? "Unknown exception type" : exception->name;
}

void BFCrashHandler::WriteStackTrace(std::ostream& out, const CrashContext* context)
{
    out << "\r\n\r\nStack trace:\r\n";
    ::WriteStackTrace(out, context);
}

void BFCrashHandler::WriteCurrentStackTrace()
{
    BFLog::Lock(BFLog::kMain);
    if (BFLog* log = BFLog::Get(BFLog::kMain)) {
        WriteStackTrace(log->GetText(), nullptr);
        log->Flush();
    }
    BFLog::Unlock(BFLog::kMain);
}
