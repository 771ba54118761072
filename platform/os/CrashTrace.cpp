#include "platform/os/Crash.h"
#include "platform/os/CrashContext.h"
#include "platform/os/System.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <cxxabi.h>
#include <elfutils/libdwfl.h>
#include <fcntl.h>
#include <map>
#include <memory>
#include <sstream>
#include <unistd.h>
#include <utility>

namespace {

constexpr int kMostFrames = 1024;

using Symbols = std::unique_ptr<Dwfl, decltype(&dwfl_end)>;

// An update may have replaced the program's file since it started. The system keeps the old one open.
int FindFile(Dwfl_Module* module, void** data, const char* name, Dwarf_Addr start, char** path, Elf** elf)
{
    if (name != GetProgramPath()) {
        return dwfl_linux_proc_find_elf(module, data, name, start, path, elf);
    }
    *path = strdup(name);
    return open("/proc/self/exe", O_RDONLY | O_CLOEXEC);
}

// Our programs contain their debug data. A search for separate files could query servers on the network.
int FindNoDebugFile(Dwfl_Module*, void**, const char*, Dwarf_Addr, const char*, const char*, GElf_Word,
                    char**)
{
    return -1;
}

Symbols OpenSymbols()
{
    static constexpr Dwfl_Callbacks kCallbacks{.find_elf = FindFile,
                                               .find_debuginfo = FindNoDebugFile,
                                               .section_address = nullptr,
                                               .debuginfo_path = nullptr};
    Symbols symbols(dwfl_begin(&kCallbacks), dwfl_end);
    if (symbols && (dwfl_linux_proc_report(symbols.get(), getpid()) != 0 ||
                    dwfl_report_end(symbols.get(), nullptr, nullptr) != 0)) {
        symbols.reset();
    }
    return symbols;
}

struct Walk {
    std::ostream& out;
    Dwfl* symbols;
    const CrashContext* context;
    bool badCall = false; // the crash was a call to an address without code; the walk starts at the caller
    int frames = 0;
    // Cached by address: a lookup is slow, and recursion repeats it.
    std::map<std::uint64_t, std::string> lines = {};
};

// The text after its first or last '/', limited to a number of characters.
std::string_view Cut(std::string_view text, std::size_t slash, std::size_t most)
{
    return text.substr(slash == text.npos ? 0 : slash + 1).substr(0, most);
}

// Searches every compilation unit, because clang omits the index that dwfl_module_getsrc needs.
Dwarf_Line* FindLine(Dwfl_Module* module, Dwarf_Addr place)
{
    Dwarf_Addr bias = 0;
    Dwarf_Die* unit = nullptr;
    while ((unit = dwfl_module_nextcu(module, unit, &bias))) {
        if (dwarf_haspc(unit, place - bias) > 0) {
            return dwarf_getsrc_die(unit, place - bias);
        }
    }
    return nullptr;
}

std::string DescribePlace(Dwfl* symbols, std::uint64_t place)
{
    std::string_view module;
    std::string_view symbol;
    std::string_view file;
    int line = 0;
    const bool found = CallGuarded([&] {
        Dwfl_Module* const owner = dwfl_addrmodule(symbols, place);
        if (!owner) {
            return;
        }
        const auto view = [](const char* text) { return text ? std::string_view(text) : std::string_view(); };
        module = view(dwfl_module_info(owner, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr));
        symbol = view(dwfl_module_addrname(owner, place));
        if (Dwarf_Line* const source = FindLine(owner, place)) {
            file = view(dwarf_linesrc(source, nullptr, nullptr));
            dwarf_lineno(source, &line);
        }
    });
    const std::unique_ptr<char, decltype(&std::free)> readable(
        symbol.empty() ? nullptr : abi::__cxa_demangle(symbol.data(), nullptr, nullptr, nullptr), std::free);
    std::string_view name = readable ? readable.get() : symbol;
    if (name.empty()) {
        name = found ? "<no symbol>" : "<EX: no symbol>";
    }
    std::ostringstream out;
    if (module.empty()) {
        out << "<no module>";
    } else {
        out << Cut(module, module.find('/'), 63) << "! ";
    }
    out << name.substr(0, 127) << ", " << (file.empty() ? "<no file>" : Cut(file, file.rfind('/'), 254))
        << ", ";
    if (line > 0) {
        out << "line " << line;
    } else {
        out << "<no line>";
    }
    return out.str();
}

// "004012F0: home/me/brimwall! OzeGameMgr::Update(), OzeGameMgr.cpp, line 120"
void WriteFrame(Walk& walk, std::uint64_t address, bool isReturnAddress)
{
    const std::uint64_t place = address - isReturnAddress; // the call, not the instruction after it
    std::string& line = walk.lines[place];
    if (line.empty()) {
        line = DescribePlace(walk.symbols, place);
    }
    std::array<char, 24> number; // manipulators would stay set in the stream, which may be a log's
    std::snprintf(number.data(), number.size(), "%08lX: ", address);
    walk.out << number.data() << line << "\r\n";
    walk.out.flush(); // complete even when the next frame ends the process
}

int OnFrame(Dwfl_Frame* frame, void* argument)
{
    Walk& walk = *static_cast<Walk*>(argument);
    Dwarf_Addr address = 0;
    bool isExact = false;
    if (!dwfl_frame_pc(frame, &address, &isExact)) {
        return DWARF_CB_ABORT;
    }
    WriteFrame(walk, address, !isExact || (walk.badCall && walk.frames == 1));
    return ++walk.frames < kMostFrames ? DWARF_CB_OK : DWARF_CB_ABORT;
}

pid_t NextThread(Dwfl*, void* walk, void** thread) // reports a single thread
{
    return std::exchange(*thread, walk) ? 0 : getpid();
}

bool ReadWord(Dwfl*, Dwarf_Addr address, Dwarf_Word* word, void*)
{
    return ReadMemory(address, std::as_writable_bytes(std::span(word, 1)));
}

bool SetRegisters(Dwfl_Thread* thread, void* argument)
{
    // In the order of DWARF's register numbers.
    static constexpr int kNumbers[] = {REG_RAX, REG_RDX, REG_RCX, REG_RBX, REG_RSI, REG_RDI,
                                       REG_RBP, REG_RSP, REG_R8,  REG_R9,  REG_R10, REG_R11,
                                       REG_R12, REG_R13, REG_R14, REG_R15, REG_RIP};
    constexpr std::size_t kStackPointer = 7;
    constexpr std::size_t kInstruction = 16;
    const Walk& walk = *static_cast<const Walk*>(argument);
    std::array<Dwarf_Word, std::size(kNumbers)> values;
    std::ranges::transform(kNumbers, values.begin(), [&](int number) { return walk.context->Get(number); });
    if (walk.badCall) { // continue as if the call had returned
        ReadWord(nullptr, values[kStackPointer], &values[kInstruction], nullptr);
        values[kStackPointer] += sizeof(Dwarf_Word);
    }
    dwfl_thread_state_register_pc(thread, values[kInstruction]);
    return dwfl_thread_state_registers(thread, 0, values.size(), values.data());
}

} // namespace

void WriteStackTrace(std::ostream& out, const CrashContext* context)
{
    ucontext_t registers;
    CrashContext here{0, gettid(), &registers};
    if (!context) {
        getcontext(&registers);
        context = &here;
    }
    const Symbols symbols = OpenSymbols();
    if (!symbols) {
        out << "Could not initialize symbol engine!\r\n";
        return;
    }
    Walk walk{.out = out, .symbols = symbols.get(), .context = context};
    const std::uint64_t instruction = context->Get(REG_RIP);
    if (!dwfl_addrmodule(symbols.get(), instruction)) {
        walk.badCall = true;
        WriteFrame(walk, instruction, false);
        walk.frames = 1;
    }
    static constexpr Dwfl_Thread_Callbacks kCallbacks{.next_thread = NextThread,
                                                      .get_thread = nullptr,
                                                      .memory_read = ReadWord,
                                                      .set_initial_registers = SetRegisters,
                                                      .detach = nullptr,
                                                      .thread_detach = nullptr};
    if (dwfl_attach_state(symbols.get(), nullptr, getpid(), &kCallbacks, &walk)) {
        dwfl_getthread_frames(symbols.get(), getpid(), OnFrame, &walk);
    }
}

std::vector<CrashModule> ListModules()
{
    std::vector<CrashModule> modules;
    const auto add = [](Dwfl_Module* module, void**, const char* name, Dwarf_Addr start, void* list) -> int {
        CrashModule found{.path = name, .start = start, .end = start, .stamp = 0};
        GElf_Addr bias = 0;
        // Skips the system's modules, which have no file, and mapped data files.
        if (found.path.starts_with('/') && dwfl_module_getelf(module, &bias)) {
            dwfl_module_info(module, nullptr, nullptr, &found.end, nullptr, nullptr, nullptr, nullptr);
            const unsigned char* id = nullptr;
            GElf_Addr place = 0;
            if (dwfl_module_build_id(module, &id, &place) >= 4) {
                std::memcpy(&found.stamp, id, sizeof(found.stamp));
            }
            static_cast<std::vector<CrashModule>*>(list)->push_back(found);
        }
        return DWARF_CB_OK;
    };
    if (const Symbols symbols = OpenSymbols()) {
        dwfl_getmodules(symbols.get(), add, &modules, 0);
    }
    std::ranges::sort(modules, {}, &CrashModule::start);
    return modules;
}
