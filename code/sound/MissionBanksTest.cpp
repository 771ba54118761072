#include "code/sound/MissionBanks.h"

#include <gtest/gtest.h>

TEST(MissionBanks, SomeMapsUseTheBanksOfOthers)
{
    const struct {
        const char *map, *prefix;
    } kCases[] = {{"yard.map", "yard"},          {"m01_harbour.map", "m01"},   {"tr_range.map", "mp02"},
                  {"mp03_bunkers.map", "mp03"},  {"mp03_docks.map", "mp05"},   {"mp_docks.map", "mp08"},
                  {"mpcl_04_docks.map", "mp04"}, {"mpcl_03_docks.map", "mp05"}};
    for (const auto& [map, prefix] : kCases) {
        EXPECT_EQ(GetBankPrefix(map), prefix) << map;
    }
}
