#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <ucontext.h>
#include <vector>

// Shared by the Crash sources; all others use Crash.h.
struct CrashContext {
    int signal;
    pid_t thread;
    const ucontext_t* registers;

    std::uint64_t Get(int number) const { return std::uint64_t(registers->uc_mcontext.gregs[number]); }
};

struct MemoryMapping {
    std::uint64_t start, end, offset; // offset: position in the mapped file
    bool isWritable, isCode;
    std::string path;
};
std::vector<MemoryMapping> ListMappings();

// The stack that contains the pointer, or that has just overflowed past it.
MemoryMapping FindStack(std::uint64_t stackPointer);

// False when the call has crashed: debug data may be damaged, or change while the program runs.
bool CallGuarded(const std::function<void()>& call);
