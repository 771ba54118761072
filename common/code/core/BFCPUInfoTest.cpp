#include "common/code/core/BFCPUInfo.h"

#include <cstring>
#include <gtest/gtest.h>
#include <map>

namespace {

std::map<std::uint32_t, BFCPUInfo::Leaf> gLeaves; // what CPUID returns on the simulated processor

bool ReadLeaf(std::uint32_t number, BFCPUInfo::Leaf& leaf)
{
    const auto found = gLeaves.find(number);
    if (found != gLeaves.end()) {
        leaf = found->second;
    }
    return found != gLeaves.end();
}

BFCPUInfo::Leaf MakeVendor(const char* vendor)
{
    BFCPUInfo::Leaf leaf{2, 0, 0, 0};
    std::memcpy(&leaf.b, vendor, 4);
    std::memcpy(&leaf.d, vendor + 4, 4);
    std::memcpy(&leaf.c, vendor + 8, 4);
    return leaf;
}

} // namespace

TEST(BFCPUInfo, SignatureDeterminesTheModel)
{
    struct Case {
        const char* vendor;
        std::uint32_t signature;
        std::uint32_t caches;
        const char* name;
    };
    const Case kCases[] = {
        {"GenuineIntel", 0x0400, 0, "Intel 486"},
        {"GenuineIntel", 0x1520, 0, "Pentium Overdrive"},
        {"GenuineIntel", 0x0520, 0, "Pentium"},
        {"GenuineIntel", 0x1540, 0, "Pentium Overdrive w/ MMX"},
        {"GenuineIntel", 0x1630, 0, "Pentium II Overdrive"},
        {"GenuineIntel", 0x0650, 0x40, "Pentium II"}, // the lowest byte isn't a descriptor
        {"GenuineIntel", 0x0650, 0x4000, "Celeron"},
        {"GenuineIntel", 0x06A0, 0, "Pentium III Coppermine"},
        {"GenuineIntel", 0x0F20, 0, "Pentium 4"},
        {"GenuineIntel", 0x90675, 0, "Recent Intel"}, // model above 15, low bits of a Pentium III
        {"AuthenticAMD", 0x0580, 0, "AMD K6-2"},
        {"AuthenticAMD", 0x0660, 0, "AMD Athlon XP"},
        {"AuthenticAMD", 0xA20F10, 0, "Recent AMD"},
        {"CyrixInstead", 0x0540, 0, "MediaGX w/ MMX"},
        {"SomebodyElse", 0x0600, 0, "Unknown Processor"},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        gLeaves = {{0, MakeVendor(c.vendor)},
                   {1, {c.signature, 0, 0, 0}},
                   {2, {c.caches, 0, 0, 0}},
                   {0x80000000, {0x80000001, 0, 0, 0}},
                   {0x80000001, {}}};
        const BFCPUInfo info(ReadLeaf);
        EXPECT_EQ(info.GetVendor(), c.vendor);
        EXPECT_STREQ(info.GetModelName(), c.name);
    }
}

TEST(BFCPUInfo, MeasuresThisProcessor)
{
    const BFCPUInfo& info = BFCPUInfo::Get();
    EXPECT_TRUE(info.GetFlags().sse && info.GetFlags().mmx);
    EXPECT_EQ(info.GetVendor().size(), 12u);
    EXPECT_GT(info.GetClockSpeed(), 500u);
    EXPECT_LT(info.GetClockSpeed(), 10'000u);
}
