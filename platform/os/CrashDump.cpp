#include "common/code/core/BFBinaryStream.h"
#include "platform/os/Crash.h"
#include "platform/os/CrashContext.h"
#include "platform/os/System.h"

#include <algorithm>
#include <cstring>
#include <elf.h>
#include <filesystem>
#include <fstream>
#include <link.h>
#include <set>
#include <sstream>
#include <sys/procfs.h>
#include <sys/user.h>
#include <unistd.h>

// A small core file: registers, the list of loaded files, the stack of the thread that crashed, and what a
// debugger needs to find the shared libraries.

namespace {

constexpr std::uint64_t kPage = 4096;
constexpr std::uint64_t kRedZone = 128;          // bytes that a function may use below its stack pointer
constexpr std::uint64_t kLargestStack = 1 << 20; // after an overflow the rest only repeats

template <class T> std::string_view GetBytes(const T& value)
{
    return {reinterpret_cast<const char*>(&value), sizeof(value)};
}

void WriteNote(std::ostream& out, std::uint32_t type, std::string_view content)
{
    WriteBytes(out, Elf64_Nhdr{.n_namesz = 5, .n_descsz = Elf64_Word(content.size()), .n_type = type});
    out.write("CORE\0\0\0", 8);
    out << content << std::string((4 - content.size() % 4) % 4, '\0');
}

elf_prstatus MakeThreadStatus(const CrashContext& context)
{
    const std::uint64_t segments = context.Get(REG_CSGSFS);
    const user_regs_struct registers{.r15 = context.Get(REG_R15),
                                     .r14 = context.Get(REG_R14),
                                     .r13 = context.Get(REG_R13),
                                     .r12 = context.Get(REG_R12),
                                     .rbp = context.Get(REG_RBP),
                                     .rbx = context.Get(REG_RBX),
                                     .r11 = context.Get(REG_R11),
                                     .r10 = context.Get(REG_R10),
                                     .r9 = context.Get(REG_R9),
                                     .r8 = context.Get(REG_R8),
                                     .rax = context.Get(REG_RAX),
                                     .rcx = context.Get(REG_RCX),
                                     .rdx = context.Get(REG_RDX),
                                     .rsi = context.Get(REG_RSI),
                                     .rdi = context.Get(REG_RDI),
                                     .orig_rax = ~0ull, // not inside a system call
                                     .rip = context.Get(REG_RIP),
                                     .cs = segments & 0xFFFF,
                                     .eflags = context.Get(REG_EFL),
                                     .rsp = context.Get(REG_RSP),
                                     .ss = segments >> 48,
                                     .fs_base = 0,
                                     .gs_base = 0,
                                     .ds = 0,
                                     .es = 0,
                                     .fs = 0,
                                     .gs = 0};
    elf_prstatus status{};
    status.pr_pid = context.thread;
    status.pr_cursig = short(context.signal);
    status.pr_info.si_signo = context.signal;
    static_assert(sizeof(status.pr_reg) == sizeof(registers));
    std::memcpy(&status.pr_reg, &registers, sizeof(registers));
    return status;
}

elf_prpsinfo MakeProcessInfo()
{
    elf_prpsinfo process{};
    process.pr_pid = getpid();
    std::filesystem::path(GetProgramPath())
        .filename()
        .string()
        .copy(process.pr_fname, sizeof(process.pr_fname) - 1);
    GetCommandLine().copy(process.pr_psargs, sizeof(process.pr_psargs) - 1);
    return process;
}

std::string MakeFileList()
{
    std::vector<MemoryMapping> mappings = ListMappings();
    std::erase_if(mappings, [](const MemoryMapping& mapping) { return !mapping.path.starts_with('/'); });
    std::ostringstream out;
    WriteBytes(out, std::uint64_t(mappings.size()));
    WriteBytes(out, kPage);
    for (const MemoryMapping& mapping : mappings) {
        WriteBytes(out, mapping.start);
        WriteBytes(out, mapping.end);
        WriteBytes(out, mapping.offset / kPage);
    }
    for (const MemoryMapping& mapping : mappings) {
        out << mapping.path << '\0';
    }
    return out.str();
}

std::string MakeNotes(const CrashContext& context)
{
    std::ostringstream out;
    WriteNote(out, NT_PRSTATUS, GetBytes(MakeThreadStatus(context)));
    WriteNote(out, NT_PRPSINFO, GetBytes(MakeProcessInfo()));
    std::ostringstream startValues;
    startValues << std::ifstream("/proc/self/auxv", std::ios::binary).rdbuf();
    WriteNote(out, NT_AUXV, startValues.str());
    WriteNote(out, NT_FILE, MakeFileList());
    return out.str();
}

struct Block {
    std::uint64_t address, size;
    std::string bytes; // empty for code, which the debugger reads from the file
};

std::vector<Block> CopyMemory(const CrashContext& context)
{
    std::set<std::uint64_t> pages; // debuggers expect whole pages
    const auto add = [&](const void* start, std::uint64_t size) {
        const std::uint64_t address = reinterpret_cast<std::uint64_t>(start);
        for (std::uint64_t page = address / kPage * kPage; page < address + size; page += kPage) {
            pages.insert(page);
        }
    };
    const MemoryMapping stack = FindStack(context.Get(REG_RSP));
    const std::uint64_t start = std::max(stack.start, context.Get(REG_RSP) - kRedZone);
    add(reinterpret_cast<const void*>(start), std::min(stack.end - start, kLargestStack));
    const r_debug* libraries = nullptr;
    const ElfW(Dyn)* entry = _DYNAMIC;
    for (; entry->d_tag != DT_NULL; ++entry) {
        if (entry->d_tag == DT_DEBUG) {
            libraries = reinterpret_cast<const r_debug*>(entry->d_un.d_ptr);
        }
    }
    add(_DYNAMIC, std::size_t(entry + 1 - _DYNAMIC) * sizeof(*entry));
    if (libraries) {
        add(libraries, sizeof(*libraries));
        for (const link_map* library = libraries->r_map; library; library = library->l_next) {
            add(library, sizeof(*library));
            add(library->l_name, std::strlen(library->l_name) + 1);
        }
    }

    std::vector<Block> blocks;
    for (const std::uint64_t page : pages) {
        Block block{page, kPage, std::string(kPage, '\0')};
        if (ReadMemory(page, std::as_writable_bytes(std::span(block.bytes)))) {
            blocks.push_back(std::move(block));
        }
    }
    for (const MemoryMapping& mapping : ListMappings()) {
        if (mapping.isCode && mapping.path.starts_with('/')) {
            blocks.push_back({mapping.start, mapping.end - mapping.start, {}});
        }
    }
    return blocks;
}

} // namespace

bool WriteMinidump(const std::string& path, const CrashInfo& info)
{
    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    if (!file) {
        return false;
    }
    const std::string notes = MakeNotes(*info.context);
    const std::vector<Block> blocks = CopyMemory(*info.context);

    Elf64_Ehdr header{};
    std::memcpy(header.e_ident, ELFMAG, SELFMAG);
    header.e_ident[EI_CLASS] = ELFCLASS64;
    header.e_ident[EI_DATA] = ELFDATA2LSB;
    header.e_ident[EI_VERSION] = EV_CURRENT;
    header.e_type = ET_CORE;
    header.e_machine = EM_X86_64;
    header.e_version = EV_CURRENT;
    header.e_phoff = sizeof(Elf64_Ehdr);
    header.e_ehsize = sizeof(Elf64_Ehdr);
    header.e_phentsize = sizeof(Elf64_Phdr);
    header.e_phnum = Elf64_Half(blocks.size() + 1);
    WriteBytes(file, header);

    std::uint64_t offset = sizeof(Elf64_Ehdr) + header.e_phnum * sizeof(Elf64_Phdr);
    const auto describe = [&](std::uint32_t type, std::uint64_t address, std::uint64_t size,
                              std::uint64_t stored) {
        WriteBytes(file, Elf64_Phdr{.p_type = type,
                                    .p_flags = PF_R,
                                    .p_offset = offset,
                                    .p_vaddr = address,
                                    .p_paddr = 0,
                                    .p_filesz = stored,
                                    .p_memsz = size,
                                    .p_align = type == PT_LOAD ? kPage : 4});
        offset += stored;
    };
    describe(PT_NOTE, 0, 0, notes.size());
    const std::string padding((kPage - offset % kPage) % kPage, '\0'); // keeps pages aligned in the file
    offset += padding.size();
    for (const Block& block : blocks) {
        describe(PT_LOAD, block.address, block.size, block.bytes.size());
    }
    file << notes << padding;
    for (const Block& block : blocks) {
        file << block.bytes;
    }
    return bool(file.flush());
}
