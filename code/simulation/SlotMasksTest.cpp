#include "code/simulation/SlotMasks.h"
#include "code/simulation/ObjectiveZone.h"

#include <gtest/gtest.h>

namespace {

static_assert(CountBits36(~0ull) == 36);
static_assert(PackTwoBitFlags(0b1000'0001) == 0b1001);
static_assert(GetMultiplayerModeBit(kRetrieval) == mpRetrieval && GetMultiplayerModeBit(6) == 0xFF00);

TEST(ObjectiveZone, ShapeDecidesWhichPointsAreInside)
{
    struct Case {
        ObjectiveZone::Shape shape;
        BFVector3 point;
        bool isInside;
    };
    ObjectiveZone zone;
    zone.mRadius = 2;
    zone.mBox = {{-1, -1, 0}, {1, 1, 1}};
    for (const Case& c :
         {Case{ObjectiveZone::kCircle, {1, 0, 50}, true}, Case{ObjectiveZone::kCircle, {2, 0, 0}, false},
          Case{ObjectiveZone::kSphere, {1, 0, 50}, false}, Case{ObjectiveZone::kRectangle, {1, 1, 50}, true},
          Case{ObjectiveZone::kBox, {1, 1, 50}, false}, Case{ObjectiveZone::kBox, {1, 1, 1}, true}}) {
        zone.mShape = c.shape;
        EXPECT_EQ(zone.Contains(c.point), c.isInside) << c.shape << ' ' << c.point.x << ' ' << c.point.z;
    }
}

} // namespace
