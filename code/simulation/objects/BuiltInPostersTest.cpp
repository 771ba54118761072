#include "code/simulation/objects/BuiltInPosters.h"

#include <gtest/gtest.h>

namespace {

TEST(BuiltInPosters, StayTheSameInALoadedGame)
{
    for (int mission = 0; mission < 20; ++mission) { // each chooses new pictures
        BuiltInPosters::Reset();
        const char* const shown = BuiltInPosters::Choose("obj_mass_vert_b", false);
        BuiltInPosters::Reset();
        EXPECT_EQ(BuiltInPosters::Choose("obj_mass_vert_b", true), shown);
    }
    BuiltInPosters::Reset();
}

} // namespace
