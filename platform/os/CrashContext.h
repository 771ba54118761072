#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <ucontext.h>
#include <vector>

// What the crash files share; others see Crash.h.
struct CrashContext {
    int signal;
    pid_t thread;
    const ucontext_t* registers;

    std::uint64_t Get(int number) const { return std::uint64_t(registers->uc_mcontext.gregs[number]); }
};

struct MemoryMapping {
    std::uint64_t start, end, offset; // the offset into its file
    bool isWritable, isCode;
    std::string path;
};
std::vector<MemoryMapping> ListMappings();

// The stack that the pointer belongs to, even when it has just run out of it.
MemoryMapping FindStack(std::uint64_t stackPointer);

// False when the call crashed: debug data may be damaged, or change while the program runs.
bool CallGuarded(const std::function<void()>& call);
