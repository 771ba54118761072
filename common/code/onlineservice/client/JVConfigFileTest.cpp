#include "common/code/onlineservice/client/JVConfigFile.h"

#include <gtest/gtest.h>

namespace {

TEST(JVConfigFile, IgnoresInvalidLines)
{
    const JVConfigFile file(
        "early=1\n [A] x\r\nkey= two words \t\r\nkey =3\n#key=4\n #key=5\n[broken=6\nempty=\r\n"
        "word=abc\n[B]\nold=1\n[B]\nnew=-12x");
    const struct {
        const char *section, *key, *value; // null: the key is missing
    } kCases[] = {
        {"A", "key", " two words"}, {"A", "key ", "3"},    {"A", " #key", "5"},   {"A", "[broken", "6"},
        {"A", "early", nullptr},    {"a", "key", nullptr}, {"B", "old", nullptr}, {"B", "new", "-12x"},
    };
    for (const auto& c : kCases) {
        std::string value;
        EXPECT_EQ(file.GetString(c.section, c.key, "none", value, 100), c.value != nullptr) << c.key;
        EXPECT_EQ(value, c.value ? c.value : "none") << c.key;
    }
    EXPECT_EQ(file.GetInt("B", "new", 7), -12);
    EXPECT_EQ(file.GetInt("A", "empty", 7), 7);
    EXPECT_EQ(file.GetInt("A", "word", 7), 0);
}

TEST(JVConfigFile, FindsTheServersOfTheService)
{
    std::string host;
    std::uint16_t port = 9;
    EXPECT_FALSE(GetServerAddress(kJVRouters, 0, host, port));
    EXPECT_EQ(port, 9);
    EXPECT_TRUE(LoadServerConfig("HTTP/1.1 200 OK\r\n\r\n[Servers]\r\nRouterIP2=" + std::string(200, 'a') +
                                 "\r\nRouterPort2=8000\r\nRouterPort0=7\r\nNATServerIP0=nat\r\n"));
    EXPECT_TRUE(GetServerAddress(kJVRouters, 2, host, port));
    EXPECT_EQ(host.size(), 128u);
    EXPECT_EQ(port, 8000);
    EXPECT_FALSE(GetServerAddress(kJVRouters, 0, host, port));
    EXPECT_EQ(port, 0);
    EXPECT_TRUE(GetServerAddress(kJVNatServers, 0, host, port));
    EXPECT_EQ(host, "nat");
    EXPECT_FALSE(GetServerAddress(1, 0, host, port));
    UnloadServerConfig();
    EXPECT_FALSE(GetServerAddress(kJVRouters, 2, host, port));
}

} // namespace
