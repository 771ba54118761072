#include "common/code/onlineservice/client/JVConfigFile.h"

#include <cstdlib>

namespace {

constexpr std::string_view kBlanks = " \t";
constexpr std::size_t kLongestName = 127, kLongestValue = 1019;

std::optional<JVConfigFile> sServers;

std::string_view TakeLine(std::string_view& text)
{
    const std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return line;
}

// Returns the name in a line such as "  [Name] whatever"; null for any other line.
std::optional<std::string_view> GetHeader(std::string_view line)
{
    line.remove_prefix(std::min(line.find_first_not_of(kBlanks), line.size()));
    const std::size_t end = line.find(']');
    if (!line.starts_with('[') || end == std::string_view::npos) {
        return std::nullopt;
    }
    return line.substr(1, end - 1);
}

} // namespace

JVConfigFile::JVConfigFile(std::string_view text)
{
    Section* current = nullptr;
    while (!text.empty()) {
        const std::string_view line = TakeLine(text);
        if (line.starts_with('#')) {
            continue;
        }
        if (const auto name = GetHeader(line)) {
            current = &mSections[std::string(name->substr(0, kLongestName))];
            current->clear(); // a repeated header replaces the section
            continue;
        }
        const std::size_t equals = line.find('=');
        if (current && equals != std::string_view::npos) {
            std::string_view value = line.substr(equals + 1);
            value = value.substr(0, value.find('\r'));
            value = value.substr(0, value.find_last_not_of(kBlanks) + 1);
            (*current)[std::string(line.substr(0, equals).substr(0, kLongestName))] =
                value.substr(0, kLongestValue);
        }
    }
}

const std::string* JVConfigFile::Find(std::string_view section, std::string_view key) const
{
    const auto found = mSections.find(section);
    if (found == mSections.end()) {
        return nullptr;
    }
    const auto value = found->second.find(key);
    return value == found->second.end() ? nullptr : &value->second;
}

bool JVConfigFile::GetString(std::string_view section, std::string_view key, std::string_view standard,
                             std::string& value, std::size_t size) const
{
    const std::string* found = Find(section, key);
    value = (found ? std::string_view(*found) : standard).substr(0, size - 1);
    return found != nullptr;
}

int JVConfigFile::GetInt(std::string_view section, std::string_view key, int standard) const
{
    const std::string* found = Find(section, key);
    return found && !found->empty() ? int(std::strtoll(found->c_str(), nullptr, 10)) : standard;
}

bool LoadServerConfig(std::string_view text)
{
    sServers.emplace(text);
    return true;
}

bool GetServerAddress(int kind, int index, std::string& host, std::uint16_t& port)
{
    static constexpr struct {
        int kind;
        const char *host, *port;
    } kKeys[] = {{kJVRouters, "RouterIP", "RouterPort"},
                 {kJVProxies, "ProxyIP", "ProxyPort"},
                 {kJVNatServers, "NATServerIP", "NATServerPort"},
                 {kJVChatServers, "IRCIP", "IRCPort"}};
    constexpr std::size_t kHostCapacity = 129;
    if (!sServers) {
        return false;
    }
    port = 0;
    for (const auto& keys : kKeys) {
        if (keys.kind == kind) {
            const std::string number = std::to_string(index);
            const bool isThere = sServers->GetString("Servers", keys.host + number, "", host, kHostCapacity);
            port = isThere ? std::uint16_t(sServers->GetInt("Servers", keys.port + number, 0)) : port;
            return isThere;
        }
    }
    return false;
}

void UnloadServerConfig()
{
    sServers.reset();
}
