// Crashes in the way that its argument names, to test crash reports. It is a separate program because reports
// read all symbols, which takes seconds for the large test program.
#include "common/code/core/BFCrashHandler.h"
#include "platform/os/Crash.h"

#include <cstdlib>
#include <filesystem>
#include <iterator>
#include <stdexcept>
#include <string_view>
#include <thread>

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
    asm volatile(""); // prevents a tail call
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

CRASHES void FreeTwice()
{
    constexpr std::size_t kSize = 2000; // the heap is locked while it checks a block this large
    char* volatile const block = new char[kSize];
    char* volatile const next = new char[kSize]; // keeps the first block from merging with the free heap
    delete[] block;
    delete[] block;
    delete[] next;
}

void DamageHeap()
{
    std::thread(FreeTwice).join(); // a program with one thread doesn't lock the heap
}

void ReplaceFile() // as an update does
{
    std::filesystem::remove("crashing");
    WriteNull();
}

CRASHES void Throw()
{
    throw std::runtime_error("nobody catches this");
}

constexpr struct {
    std::string_view name;
    void (*crash)();
} kCrashes[] = {
    {"write", WriteNull}, {"call", CallNull}, {"divide", DivideByZero},       {"overflow", OverflowStack},
    {"free", DamageHeap}, {"throw", Throw},   {"quitonexception", WriteNull}, {"update", ReplaceFile},
};

} // namespace

int main(int argc, char** argv)
{
    InstallCrashHandler(
        [](const CrashInfo& info) { BFCrashHandler::Handle(info, "Main Thread", "crashing.crash"); });
    for (const auto& [name, crash] : kCrashes) {
        if (argc == 2 && name == argv[1]) {
            crash();
        }
    }
    return 99;
}
