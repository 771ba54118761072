#include "platform/os/System.h"

#include <algorithm>
#include <array>
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <pwd.h>
#include <spawn.h>
#include <unistd.h>

namespace {

struct Language {
    std::string_view name;
    unsigned number;
    std::array<std::string_view, 4> countries; // numbered from 1
};
constexpr Language kLanguages[] = {
    {"en", 9, {"US", "GB", "AU", "CA"}},
    {"fr", 12, {"FR", "BE", "CA", "CH"}},
    {"es", 10, {"ES"}},
    {"de", 7, {"DE"}},
    {"it", 16, {"IT"}},
};

// For example "fr_CA.UTF-8"; "C" and "POSIX" count as English.
std::string_view GetLocaleName()
{
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* value = std::getenv(variable);
        if (value && *value) {
            const std::string_view name = value;
            return name == "POSIX" || name == "C" || name.starts_with("C.") ? "en_US" : name;
        }
    }
    return "en_US";
}

} // namespace

std::uint64_t GetUsedVirtualMemory()
{
    std::uint64_t pages = 0;
    std::ifstream("/proc/self/statm") >> pages;
    return pages * std::uint64_t(sysconf(_SC_PAGESIZE));
}

std::uint64_t GetPhysicalMemory()
{
    return std::uint64_t(sysconf(_SC_PHYS_PAGES)) * std::uint64_t(sysconf(_SC_PAGESIZE));
}

std::string GetProgramPath()
{
    std::error_code error;
    return std::filesystem::read_symlink("/proc/self/exe", error).string();
}

std::string GetProgramFolder()
{
    const std::string program = GetProgramPath();
    return program.substr(0, program.rfind('/') + 1);
}

std::string GetCommandLine()
{
    std::ifstream file("/proc/self/cmdline");
    std::string line;
    for (std::string argument; std::getline(file, argument, '\0');) {
        line += (line.empty() ? "" : " ") + argument;
    }
    return line;
}

std::string GetUserName()
{
    const passwd* user = getpwuid(geteuid());
    return user ? user->pw_name : "";
}

unsigned GetLanguageId()
{
    const std::string_view locale = GetLocaleName();
    const std::string_view name = locale.substr(0, locale.find_first_of("_.@"));
    const auto language = std::ranges::find(kLanguages, name, &Language::name);
    if (language == std::end(kLanguages)) {
        return 0;
    }
    unsigned country = 1;
    if (locale.size() > name.size() && locale[name.size()] == '_') {
        const auto& countries = language->countries;
        const auto found = std::ranges::find(countries, locale.substr(name.size() + 1, 2));
        country = found == countries.end() ? 0 : unsigned(found - countries.begin()) + 1;
    }
    return language->number | country << 10;
}

void OpenInEditor(const std::string& path)
{
    const char* driver = std::getenv("SDL_VIDEODRIVER");
    const bool headless = driver && std::string_view(driver) == "offscreen";
    if (headless || !(std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY"))) {
        return;
    }
    // A crashing program starts the editor, too: its blocked signals must not be inherited.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK);
    std::string program = "xdg-open";
    std::string file = path;
    char* const arguments[] = {program.data(), file.data(), nullptr};
    pid_t process = 0;
    posix_spawnp(&process, program.c_str(), nullptr, &attributes, arguments, environ);
    posix_spawnattr_destroy(&attributes);
}
