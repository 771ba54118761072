#pragma once

#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <span>
#include <string>
#include <vector>

struct CrashContext; // registers and signal of a thread

struct CrashInfo {
    std::uint32_t code;        // the exception codes that BFCrashHandler names; 0 for anything else
    std::uint64_t instruction; // address of the instruction that crashed
    std::uint64_t address;     // what could not be accessed
    bool access;               // the address is known
    bool write;
    const CrashContext* context;
};

struct CrashRegisters {
    std::uint64_t ax, bx, cx, dx, si, di, bp, sp, ip;
    std::uint32_t flags;
    std::uint16_t cs, ds, es, fs, gs, ss;
};

struct CrashModule {
    std::string path;
    std::uint64_t start, end;
    std::uint32_t stamp; // first bytes of the module's build ID; 0 without one
};

// The handler runs once, on a thread of its own; the process then ends with the signal. A stack overflow
// is reported only for the thread that calls this: the signal needs a stack of its own.
void InstallCrashHandler(void (*handler)(const CrashInfo&));

bool WriteMinidump(const std::string& path, const CrashInfo& info);   // use "gdb program brimwall.mdmp"
void WriteStackTrace(std::ostream& out, const CrashContext* context); // null: the calling thread
CrashRegisters GetRegisters(const CrashContext& context);
std::vector<CrashModule> ListModules(); // sorted by address
// False when it can't be read; never faults.
bool ReadMemory(std::uint64_t address, std::span<std::byte> bytes);
