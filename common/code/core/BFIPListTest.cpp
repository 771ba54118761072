#include "common/code/core/BFIPList.h"

#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

namespace {

TEST(BFIPList, PatternsMatchTheAddressesTheyCover)
{
    const struct {
        const char *pattern, *address;
        bool found;
    } kCases[] = {
        {"10.0.*", "10.0.3.4", true},
        {"10.0.*", "10.1.3.4", false},
        {"10.0", "10.0.3.4", true},
        {"10.*.7.1", "10.9.9.9", true}, // everything after a star matches
        {"10.0.1.2", "10.0.*", false},
        {"192.168.1.20", "192.168.1.20", true},
        {"192.168.1.20", "192.168.1.2", false},
        {"*", "1.2.3.4", true},
        {"", "1.2.3.4", false}, // an empty line bans no one
        {"1.2.3.4.5", "1.2.3.4", false},
        {"256.1.1.1", "0.1.1.1", false},
        {"1.2.3.000000004", "1.2.3.4", true},
        {"1.2.3.0000000004", "1.2.3.4", false}, // 16 characters
        {"1.2.3.4", "not an address at all", false},
    };
    for (const auto& c : kCases) {
        BFIPList list;
        list.Add(c.pattern);
        EXPECT_EQ(list.Contains(c.address), c.found) << c.pattern << " and " << c.address;
    }
}

TEST(BFIPList, SavesSortedAndWithoutCoveredPatterns)
{
    const TestFolder folder;
    TestFolder::Write("Ban.txt", "\xEF\xBB\xBF"
                                 "10.0.*\r\n\n255.255.255.255\r\n10.0.5.5\n9.1.2.3"); // no final newline
    BFIPList list;
    ASSERT_TRUE(list.Load("ban.txt"));
    list.Save("ban.txt");
    EXPECT_EQ(TestFolder::Read("Ban.txt"), "9.1.2.3\n10.0.*\n255.255.255.255\n");
    list.Add("*");
    list.Save("ban.txt");
    EXPECT_EQ(TestFolder::Read("Ban.txt"), "*\n");
    EXPECT_FALSE(list.Load("/no/such/file"));
}

} // namespace
