/*
 * Checks how addresses compare, describe themselves, convert and travel as bytes. Matching and
 * sorting are tested on the same pairs because they disagree on purpose: a port of 0 matches any
 * port, yet sorts as an ordinary number. The map test relies on both, since FindAddress tries the
 * exact key before it scans with Matches. The remaining tests fix the exact texts and bytes, and
 * what is left in an address after a failed call.
 */
#include "common/code/core/BFAddress.h"

#include "common/code/core/BFMap.h"
#include "common/code/core/BFNetStream.h"
#include "common/code/core/BFString.h"

#include <gtest/gtest.h>

namespace {

constexpr std::uint32_t kHost = 0xC0A80001;

TEST(BFAddress, PortZeroMatchesAnyPortButSortsLikeAnyOther)
{
    const BFAddress full(6, 2346, 253, kHost);
    BFAddress noHost(6, "", 2346, 253);
    // Matches must give the same answer in both directions, while at most one of less and greater
    // may hold. A pair with a wildcard port matches and still has an order: logical port 0 sorts
    // before 253.
    const struct {
        const char* name;
        BFAddress a, b;
        bool matches, less, greater;
    } kCases[] = {
        {"the same", full, full, true, false, false},
        {"none", BFAddress(), BFAddress(), true, false, false},
        {"other kind", full, BFAddress(7, 2346, 253, kHost), false, true, false},
        {"other logical port", full, BFAddress(6, 2346, 254, kHost), false, true, false},
        {"any logical port", full, BFAddress(6, 2346, 0, kHost), true, false, true},
        {"any physical port", full, BFAddress(6, 0, 253, kHost), true, false, true},
        {"other host", full, BFAddress(6, 2346, 253, kHost + 1), false, true, false},
        {"no host comes last", full, noHost, false, true, false},
        {"no host either", noHost, noHost, true, false, false},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(c.a.Matches(c.b), c.matches);
        EXPECT_EQ(c.b.Matches(c.a), c.matches);
        EXPECT_EQ(c.a < c.b, c.less);
        EXPECT_EQ(c.b < c.a, c.greater);
    }
}

TEST(BFAddress, IsFoundInAMapWithoutItsPorts)
{
    BFMap<BFAddress, unsigned> map;
    for (unsigned i = 0; i < 9; ++i) { // the orders of ports and hosts all differ
        // Multiplying by 4 or 2 modulo 9 visits each remainder once, so no port repeats. For i = 3
        // the entry has physical port 2003, logical port 246 and host kHost + 3.
        map.Insert(BFAddress(7, std::uint16_t(2000 + i * 4 % 9), std::uint8_t(240 + i * 2 % 9), kHost + i),
                   i);
    }
    for (const auto& [address, number] : map) {
        // Of the four combinations only the one with both real ports is the exact key; the others
        // need the scan.
        for (const std::uint8_t logical : {address.GetLogicalPort(), std::uint8_t(0)}) {
            for (const std::uint16_t physical : {address.GetPhysicalPort(), std::uint16_t(0)}) {
                const auto found = FindAddress(map, BFAddress(7, physical, logical, address.GetIPv4()));
                ASSERT_NE(found, map.End());
                EXPECT_EQ(found->second, number);
            }
        }
    }
    // The hosts end at kHost + 8, so even two wildcard ports must not find this one.
    EXPECT_EQ(FindAddress(map, BFAddress(7, 0, 0, kHost + 9)), map.End());
}

TEST(BFAddress, DescribesItself)
{
    const std::pair<BFAddress, const char*> kCases[] = {
        {BFAddress(), "Uninitialized BFAddress"},
        {BFAddress(5, 2346, 254, kHost),
         "KTP Ordered Reliable Address of 192.168.000.001 Physical Port: 2346 Logical Port: 254"},
        {BFAddress(8, 2346, 255, kHost), "KTP Raw Address of 192.168.000.001 Physical Port: 2346"},
        {BFAddress(4, "no such host.", 1, 2),
         "KTP Ordered Reliable Address of  Physical Port: 1 Logical Port: 2"},
    };
    BFString text;
    for (const auto& [address, expected] : kCases) {
        address.Describe(text);
        EXPECT_EQ(text, expected);
    }
    BFAddress illegal(8, 1, 2, kHost);
    // Kind 9 lies just past kRaw. It has to stay in the address, because kNone would be described
    // as uninitialized.
    illegal.SetWithKind(9, illegal, 1);
    illegal.Describe(text);
    EXPECT_EQ(text, "Illegal BFAddress");
}

TEST(BFAddress, ConvertsToRawAddressesAndResolvesHosts)
{
    BFAddress address(6, 2346, 253, kHost);
    EXPECT_TRUE(address.MakeRaw(address));
    EXPECT_TRUE(address.Matches(BFAddress(8, 2346, 255, kHost)));
    // A failed conversion clears the target, which makes the address its own unusable source two
    // lines below.
    EXPECT_FALSE(address.MakeRaw(BFAddress()));
    EXPECT_EQ(address.GetKind(), 0);
    EXPECT_FALSE(address.MakeRaw(address));
    const BFAddress reserved(3, 1, 2, kHost);
    address = reserved;
    EXPECT_EQ(address.GetKind(), 0);

    std::uint32_t ipv4 = 0;
    EXPECT_TRUE(ResolveHostName("192.168.0.1", ipv4));
    EXPECT_EQ(ipv4, kHost);
    // Broadcast has all bits set, so only the returned bool can tell success from failure.
    EXPECT_TRUE(ResolveHostName("255.255.255.255", ipv4));
    EXPECT_EQ(ipv4, BFAddress::kBroadcast);
}

TEST(BFAddress, WritesAndReadsItsBinaryForm)
{
    // The order is kind, physical port with the low byte first, logical port, a byte telling
    // whether a host follows, then the host with the low byte first. Raw addresses omit the
    // logical port, and an empty address is its kind alone.
    const struct {
        BFAddress address;
        std::vector<std::uint8_t> bytes;
    } kCases[] = {
        {BFAddress(), {0}},
        {BFAddress(6, 0x92A, 253, kHost), {6, 0x2A, 9, 253, 1, 1, 0, 0xA8, 0xC0}},
        {BFAddress(8, 0x92A, 7, kHost), {8, 0x2A, 9, 1, 1, 0, 0xA8, 0xC0}},
        {BFAddress(4, "", 0x92A, 1), {4, 0x2A, 9, 1, 0}},
    };
    for (const auto& c : kCases) {
        BFNetStream stream;
        EXPECT_TRUE(c.address.Write(stream));
        EXPECT_TRUE(std::ranges::equal(stream.GetBytes(), c.bytes));
        BFAddress read;
        EXPECT_TRUE(read.Read(stream));
        // The 7 of the raw address is never written, so reading fills in 255.
        EXPECT_EQ(read.GetLogicalPort(), c.address.GetKind() == 8 ? 255 : c.address.GetLogicalPort());
        EXPECT_TRUE(read.SameEndpoint(c.address) || !c.address.HasIPv4());

        // Each form lacks its last byte here. The earlier successful read left a kind behind, so a
        // 0 afterwards shows that failure clears it.
        BFNetStream cut(std::span(c.bytes).first(c.bytes.size() - 1), false);
        EXPECT_FALSE(read.Read(cut));
        EXPECT_EQ(read.GetKind(), 0);
    }
}

} // namespace
