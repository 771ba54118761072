#include "code/shell/ShellHelpers.h"

#include "platform/os/Files.h"

#include <algorithm>
#include <cctype>
#include <filesystem>

bool CreateFolder(const std::string& path)
{
    std::error_code error;
    return std::filesystem::create_directory(FindRealPath(path), error);
}

bool DeleteFileAtPath(const std::string& path)
{
    std::error_code error;
    const std::string file = FindRealPath(path);
    return !std::filesystem::is_directory(file, error) && std::filesystem::remove(file, error);
}

std::optional<std::size_t> FindNoCase(std::string_view text, std::string_view pattern)
{
    const auto lower = [](char character) { return std::tolower(static_cast<unsigned char>(character)); };
    const auto found = std::ranges::search(text, pattern, {}, lower, lower);
    return found.empty() ? std::nullopt : std::optional(std::size_t(found.begin() - text.begin()));
}

std::string RatingText(int count)
{
    constexpr int kPlaces = 6;
    constexpr char kSign = char(0x86);
    const int signs = std::max(count, 0);
    return std::string(std::size_t(signs), kSign) +
           std::string(std::size_t(2 * std::max(kPlaces - signs, 0)), ' ');
}
