#include "platform/os/Crash.h"

#include "platform/os/CrashContext.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <csetjmp>
#include <csignal>
#include <exception>
#include <fstream>
#include <semaphore>
#include <sstream>
#include <sys/uio.h>
#include <thread>
#include <unistd.h>

namespace {

constexpr int kAnyCause = 0;
constexpr std::uint32_t kAccessViolation = 0xC0000005;
constexpr std::uint32_t kStackOverflow = 0xC00000FD;
constexpr std::uint32_t kUncaughtException = 0xE06D7363;
constexpr std::uint64_t kStackGuard = 1 << 20; // gap that the system keeps free below the main thread's stack
constexpr unsigned kLongestReport = 30;        // seconds

struct SignalCode {
    int signal;
    int cause;
    std::uint32_t code;
};
constexpr SignalCode kSignalCodes[] = {
    {SIGSEGV, kAnyCause, kAccessViolation}, {SIGBUS, kAnyCause, 0xC0000006},
    {SIGILL, kAnyCause, 0xC000001D},        {SIGTRAP, kAnyCause, 0x80000003},
    {SIGFPE, FPE_INTDIV, 0xC0000094},       {SIGFPE, FPE_INTOVF, 0xC0000095},
    {SIGFPE, FPE_FLTDIV, 0xC000008E},       {SIGFPE, FPE_FLTRES, 0xC000008F},
    {SIGFPE, FPE_FLTINV, 0xC0000090},       {SIGFPE, FPE_FLTOVF, 0xC0000091},
    {SIGFPE, FPE_FLTUND, 0xC0000093},
};

struct Crash {
    siginfo_t cause;
    CrashContext context;
    bool hasException; // uncaught
};

void (*gHandler)(const CrashInfo&) = nullptr;
std::atomic<pid_t> gCrashedThread = 0;
Crash gCrash;
std::binary_semaphore gHasCrashed{0}, gIsReported{0};
thread_local sigjmp_buf* tGuard = nullptr;
thread_local bool tReports = false;

std::uint32_t FindCode(const Crash& crash)
{
    const auto& [cause, context, hasException] = crash;
    if (cause.si_signo == SIGABRT) {
        return hasException ? kUncaughtException : 0;
    }
    const auto row = std::ranges::find_if(kSignalCodes, [&](const SignalCode& candidate) {
        return candidate.signal == cause.si_signo &&
               (candidate.cause == kAnyCause || candidate.cause == cause.si_code);
    });
    if (row == std::end(kSignalCodes)) {
        return 0;
    }
    if (row->code == kAccessViolation) {
        const std::uint64_t address = std::uint64_t(cause.si_addr);
        const std::uint64_t stackEnd = FindStack(context.Get(REG_RSP)).start;
        if (address < stackEnd && stackEnd - address <= kStackGuard) {
            return kStackOverflow;
        }
    }
    return row->code;
}

// Runs on a thread that waits for a crash from the start. The crashed thread may have damaged or locked its
// heap arena; this thread gets its own with its first allocation.
void Report()
{
    tReports = true;
    [[maybe_unused]] char* volatile const first = new char;
    gHasCrashed.acquire();
    const auto& [cause, context, hasException] = gCrash;
    // The processor doesn't report addresses that no page could ever have (SI_KERNEL).
    const bool access = cause.si_signo == SIGSEGV && cause.si_code > 0 && cause.si_code != SI_KERNEL;
    gHandler({.code = FindCode(gCrash),
              .instruction = context.Get(REG_RIP),
              .address = access ? std::uint64_t(cause.si_addr) : 0,
              .access = access,
              .write = access && (context.Get(REG_ERR) & 2) != 0,
              .context = &context});
    gIsReported.release();
    pause(); // exiting would free memory in its creator's heap arena, which may be damaged or locked
}

void OnSignal(int signal, siginfo_t* cause, void* registers)
{
    if (tGuard) {
        siglongjmp(*tGuard, 1);
    }
    pid_t crashed = 0;
    if (gCrashedThread.compare_exchange_strong(crashed, gettid())) {
        alarm(kLongestReport); // the report may need a lock that the crash has left behind: never hang
        gCrash = {*cause,
                  {signal, gettid(), static_cast<const ucontext_t*>(registers)},
                  signal == SIGABRT && std::current_exception()};
        gHasCrashed.release();
        gIsReported.acquire();
    } else if (crashed != gettid() && !tReports) {
        while (true) {
            pause(); // the thread that crashed first ends the process when its report is complete
        }
    }
    std::signal(signal, SIG_DFL);
    raise(signal);
}

} // namespace

void InstallCrashHandler(void (*handler)(const CrashInfo&))
{
    gHandler = handler;
    alignas(16) static std::array<std::byte, 1 << 20> stack;
    const stack_t place{.ss_sp = stack.data(), .ss_flags = 0, .ss_size = stack.size()};
    sigaltstack(&place, nullptr);
    struct sigaction action{};
    action.sa_sigaction = OnSignal;
    // SA_NODEFER: CallGuarded must work inside the handler, too.
    action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER;
    for (const int signal : {SIGSEGV, SIGBUS, SIGILL, SIGTRAP, SIGFPE, SIGABRT}) {
        sigaction(signal, &action, nullptr);
    }
    std::thread(Report).detach();
}

CrashRegisters GetRegisters(const CrashContext& context)
{
    const std::uint64_t segments = context.Get(REG_CSGSFS); // four numbers of 16 bits: cs, gs, fs, ss
    std::uint16_t ds = 0;
    std::uint16_t es = 0;
    asm("mov %%ds, %0" : "=r"(ds)); // signals don't save these two, but 64-bit programs never change them
    asm("mov %%es, %0" : "=r"(es));
    return {.ax = context.Get(REG_RAX),
            .bx = context.Get(REG_RBX),
            .cx = context.Get(REG_RCX),
            .dx = context.Get(REG_RDX),
            .si = context.Get(REG_RSI),
            .di = context.Get(REG_RDI),
            .bp = context.Get(REG_RBP),
            .sp = context.Get(REG_RSP),
            .ip = context.Get(REG_RIP),
            .flags = std::uint32_t(context.Get(REG_EFL)),
            .cs = std::uint16_t(segments),
            .ds = ds,
            .es = es,
            .fs = std::uint16_t(segments >> 32),
            .gs = std::uint16_t(segments >> 16),
            .ss = std::uint16_t(segments >> 48)};
}

bool ReadMemory(std::uint64_t address, std::span<std::byte> bytes)
{
    const iovec to{bytes.data(), bytes.size()};
    const iovec from{reinterpret_cast<void*>(address), bytes.size()};
    return process_vm_readv(getpid(), &to, 1, &from, 1, 0) == ssize_t(bytes.size());
}

std::vector<MemoryMapping> ListMappings()
{
    std::vector<MemoryMapping> mappings;
    std::ifstream file("/proc/self/maps");
    for (std::string line; std::getline(file, line);) {
        std::istringstream in(line);
        MemoryMapping mapping{};
        char dash = 0;
        std::string rights;
        std::string skipped;
        in >> std::hex >> mapping.start >> dash >> mapping.end >> rights >> mapping.offset >> skipped >>
            skipped;
        mapping.isWritable = rights.find('w') != rights.npos;
        mapping.isCode = rights.find('x') != rights.npos;
        std::getline(in >> std::ws, mapping.path);
        mappings.push_back(mapping);
    }
    return mappings;
}

MemoryMapping FindStack(std::uint64_t stackPointer)
{
    const std::vector<MemoryMapping> mappings = ListMappings();
    const auto stack = std::ranges::find_if(mappings, [&](const MemoryMapping& mapping) {
        return mapping.isWritable && mapping.end > stackPointer;
    });
    return stack == mappings.end() ? MemoryMapping{} : *stack;
}

bool CallGuarded(const std::function<void()>& call)
{
    sigjmp_buf guard;
    if (sigsetjmp(guard, 0) != 0) {
        tGuard = nullptr;
        return false;
    }
    tGuard = &guard;
    call();
    tGuard = nullptr;
    return true;
}
