#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

// An INI file: sections of "key=value" lines. Reading never fails; missing values get the default.
class JVConfigFile {
public:
    explicit JVConfigFile(std::string_view text);

    // Cuts the value to size - 1 characters. Returns whether the key exists.
    bool GetString(std::string_view section, std::string_view key, std::string_view standard,
                   std::string& value, std::size_t size) const;
    int GetInt(std::string_view section, std::string_view key, int standard) const;

private:
    using Section = std::map<std::string, std::string, std::less<>>;
    const std::string* Find(std::string_view section, std::string_view key) const;

    std::map<std::string, Section, std::less<>> mSections;
};

// The addresses of the service's servers, as it publishes them.
enum JVServerKind { kJVRouters = 0, kJVProxies = 2, kJVNatServers = 3, kJVChatServers = 4 };
bool LoadServerConfig(std::string_view text);
bool GetServerAddress(int kind, int index, std::string& host, std::uint16_t& port);
void UnloadServerConfig();
