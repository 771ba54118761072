#include "platform/os/Crash.h"

#include "platform/os/CrashContext.h"
#include "platform/os/TestFolder.h"

#include <algorithm>
#include <csignal>
#include <elfutils/libdwfl.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <unistd.h>

namespace {

__attribute__((noinline, no_sanitize("undefined"))) void WriteNull()
{
    volatile int* volatile nowhere = nullptr;
    *nowhere = 1;
}

// The functions on the stack of the core file's only thread, as a debugger finds them.
std::string ReadStack(const std::string& path)
{
    static constexpr Dwfl_Callbacks kCallbacks{
        .find_elf = dwfl_build_id_find_elf,
        .find_debuginfo = [](auto...) { return -1; }, // no separate files
        .section_address = nullptr,
        .debuginfo_path = nullptr};
    elf_version(EV_CURRENT);
    const int file = open(path.c_str(), O_RDONLY);
    Elf* const core = elf_begin(file, ELF_C_READ, nullptr);
    Dwfl* const symbols = dwfl_begin(&kCallbacks);
    std::string names;
    if (dwfl_core_file_report(symbols, core, nullptr) > 0 &&
        dwfl_report_end(symbols, nullptr, nullptr) == 0) {
        static constexpr auto addFrame = [](Dwfl_Frame* frame, void* text) -> int {
            Dwarf_Addr address = 0;
            bool isExact = false;
            dwfl_frame_pc(frame, &address, &isExact);
            Dwfl_Module* const module = dwfl_addrmodule(dwfl_thread_dwfl(dwfl_frame_thread(frame)), address);
            const char* const name = module ? dwfl_module_addrname(module, address) : nullptr;
            *static_cast<std::string*>(text) += name ? std::string(name) + ' ' : "? ";
            return DWARF_CB_OK;
        };
        dwfl_core_file_attach(symbols, core);
        const auto addThread = [](Dwfl_Thread* thread, void* text) -> int {
            dwfl_thread_getframes(thread, addFrame, text);
            return DWARF_CB_OK;
        };
        dwfl_getthreads(symbols, addThread, &names);
    }
    dwfl_end(symbols);
    elf_end(core);
    close(file);
    return names;
}

} // namespace

TEST(Crash, DebuggerCanReadTheStackInAMinidump)
{
    const TestFolder folder;
    const auto crash = [] {
        InstallCrashHandler([](const CrashInfo& info) {
            if (!CallGuarded(WriteNull)) { // a second fault inside the handler
                WriteMinidump("test.mdmp", info);
            }
        });
        WriteNull();
    };
    EXPECT_EXIT(crash(), testing::KilledBySignal(SIGSEGV), "");
    const std::string stack = ReadStack("test.mdmp");
    EXPECT_TRUE(stack.find("WriteNull") < stack.find("main ")) << stack;
}

TEST(Crash, MappedDataIsNotAModule)
{
    constexpr std::size_t kSize = 5000;
    const TestFolder folder;
    TestFolder::Write("cache.bin", std::string(kSize, 'x'));
    const int file = open("cache.bin", O_RDONLY | O_CLOEXEC);
    void* const data = mmap(nullptr, kSize, PROT_READ, MAP_PRIVATE, file, 0);
    close(file);
    const std::vector<CrashModule> modules = ListModules();
    munmap(data, kSize);
    EXPECT_FALSE(modules.empty());
    EXPECT_TRUE(std::ranges::none_of(
        modules, [](const CrashModule& module) { return module.path.ends_with("cache.bin"); }));
}
