#include "platform/os/Files.h"

#include "platform/os/Latin1.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <fnmatch.h>
#include <fstream>
#include <strings.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

bool Exists(const std::string& path)
{
    return access(path.c_str(), F_OK) == 0;
}

bool ComesBefore(const std::string& a, const std::string& b)
{
    const int order = strcasecmp(a.c_str(), b.c_str());
    return order != 0 ? order < 0 : a < b;
}

std::vector<std::string> ListNames(const std::string& folder)
{
    std::vector<std::string> names;
    std::error_code error;
    std::filesystem::directory_iterator entry(folder.empty() ? "." : folder, error);
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        names.push_back(entry->path().filename());
    }
    std::ranges::sort(names, ComesBefore);
    return names;
}

constexpr const char* kUnfinished = ".new";

// A temporary name beside the file, with this process's ID. Long names are cut off.
std::string GetFreshName(const std::string& target)
{
    constexpr std::size_t kMostOfName = 200;
    const std::size_t name = target.rfind('/') + 1; // 0 without a folder
    return target.substr(0, name + kMostOfName) + '.' + std::to_string(getpid()) + kUnfinished;
}

bool WriteAll(int file, std::string_view content)
{
    while (!content.empty()) {
        const ssize_t written = write(file, content.data(), content.size());
        if (written >= 0) {
            content.remove_prefix(std::size_t(written));
        } else if (errno != EINTR) {
            return false;
        }
    }
    return true;
}

} // namespace

std::string FindRealPath(const std::string& path)
{
    if (Exists(path)) {
        return path;
    }
    std::string real; // the part that exists
    for (std::size_t start = 0; start < path.size();) {
        const std::size_t end = std::min(path.find('/', start), path.size());
        std::string name = path.substr(start, end - start);
        if (!name.empty() && !Exists(real + name)) {
            const std::vector<std::string> names = ListNames(real);
            const auto found = std::ranges::find_if(names, [&name](const std::string& other) {
                return strcasecmp(FromEditor(other).c_str(), name.c_str()) == 0;
            });
            if (found == names.end()) {
                const std::string rest = path.substr(start);
                return real + (IsUtf8(rest) ? rest : ToUtf8(rest));
            }
            name = *found;
        }
        real += name;
        if (end < path.size()) {
            real += '/';
        }
        start = end + 1;
    }
    return real;
}

std::vector<std::string> ListFolder(const std::string& folder, std::string_view pattern)
{
    std::string glob;
    for (const char c : pattern == "*.*" ? "*" : pattern) {
        if (c == '[' || c == '\\') { // only '*' and '?' are special in our patterns
            glob += '\\';
        }
        glob += c;
    }
    std::vector<std::string> names;
    for (const std::string& real : ListNames(FindRealPath(folder))) {
        const std::string name = FromEditor(real);
        if (fnmatch(glob.c_str(), name.c_str(), FNM_CASEFOLD) == 0) {
            names.push_back(name);
        }
    }
    return names;
}

std::int64_t GetWriteTime(const std::string& path)
{
    struct stat status;
    if (stat(FindRealPath(path).c_str(), &status) != 0) {
        return 0;
    }
    return std::int64_t(status.st_mtim.tv_sec) * 1'000'000'000 + status.st_mtim.tv_nsec;
}

std::string LoadFile(const std::string& path)
{
    const std::string real = FindRealPath(path);
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(real, error); // fails for a folder
    std::string content(error ? 0 : size, '\0');
    std::ifstream file(real, std::ios::binary);
    file.read(content.data(), std::streamsize(content.size()));
    content.resize(std::size_t(file.gcount()));
    return content;
}

bool SaveFile(const std::string& path, std::string_view content)
{
    std::string target = FindRealPath(path);
    mode_t mode = 0666;
    struct stat old;
    if (stat(target.c_str(), &old) == 0) {
        if (!S_ISREG(old.st_mode) || access(target.c_str(), W_OK) != 0) {
            return false; // renaming would replace even a write-protected file
        }
        mode = old.st_mode & 0777;
        std::error_code error;
        target = std::filesystem::canonical(target, error); // a link is kept and its target replaced
    }
    const std::string fresh = GetFreshName(target);
    const int file = open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
    if (file < 0) {
        return false;
    }
    const bool written = WriteAll(file, content) && fsync(file) == 0;
    if (close(file) == 0 && written && std::rename(fresh.c_str(), target.c_str()) == 0) {
        return true;
    }
    unlink(fresh.c_str());
    return false;
}

void RemoveUnfinishedFiles(const std::string& folder)
{
    for (const std::string& name : ListFolder(folder, std::string("*.*") + kUnfinished)) {
        const std::size_t end = name.rfind(kUnfinished), dot = name.rfind('.', end - 1);
        const int writer = std::atoi(name.substr(dot + 1, end - dot - 1).c_str());
        if (writer > 0 && kill(writer, 0) != 0 && errno == ESRCH) {
            unlink(FindRealPath(std::filesystem::path(folder) / name).c_str());
        }
    }
}

bool KeepDamagedFile(const std::string& path)
{
    const std::string file = FindRealPath(path), fresh = GetFreshName(file);
    std::error_code error;
    if (!Exists(file) || (std::filesystem::copy_file(file, fresh, error) &&
                          std::rename(fresh.c_str(), (file + ".damaged").c_str()) == 0)) {
        return true;
    }
    unlink(fresh.c_str());
    return false;
}

FolderLock::FolderLock(const std::string& path)
{
    const std::string file = FindRealPath(path);
    const std::string folder = file.substr(0, file.rfind('/') + 1) + "."; // "." if the path has no folder
    mFolder = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    constexpr int kTries = 200; // two seconds: a suspended copy would hold the lock for ever
    for (int i = 0; i < kTries && flock(mFolder, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; ++i) {
        usleep(10'000);
    }
}

FolderLock::~FolderLock()
{
    if (mFolder >= 0) {
        close(mFolder);
    }
}
