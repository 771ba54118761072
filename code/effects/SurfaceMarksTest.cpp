#include "code/simulation/objects/TestThings.h"

#include "common/code/scene/map/BFRoom.h"

namespace {

struct Marks : SurfaceMarks {
    using SurfaceMarks::ClearMarks;
    using SurfaceMarks::SetUpMarks;
};

class SurfaceMarksTest : public testing::Test {
protected:
    SurfaceMarksTest() { mMarks.SetUpMarks(); }

    // Hits the wall behind the crates.
    void Shoot(float x, std::uint32_t material)
    {
        BFRayCastResult hit;
        const BFRay ray = {{x, 9, 2.5f}, {0, 1, 0}};
        ASSERT_TRUE(BFSimScene::Get()->CastRay(ray, hit, 9, nullptr, kUseRay));
        mMarks.AddWorldBulletHole(hit.mPoint, hit.mNormal, material, *mYard, false);
    }
    std::size_t CountMarks() const
    {
        std::vector<BFGroupNode*> marks;
        mYard->mRoom->GetDynamicChildren().CollectGroupsNamed("managed_decal", marks, true);
        return marks.size();
    }

    TestThings mThings;
    Marks mMarks;
    BFSimRoom* mYard = BFSimScene::Get()->FindRoomByName("yard");
};

} // namespace

TEST_F(SurfaceMarksTest, BulletHolesDoNotOverlap)
{
    constexpr std::uint32_t kBrick = 40, kWater = 1;
    Shoot(7, kBrick);
    EXPECT_EQ(CountMarks(), 1u);
    Shoot(7.01f, kBrick); // too close to the first one
    EXPECT_EQ(CountMarks(), 1u);
    Shoot(8, kBrick);
    EXPECT_EQ(CountMarks(), 2u);
    Shoot(9, kWater);
    EXPECT_EQ(CountMarks(), 2u);
    mMarks.ClearMarks();
    EXPECT_EQ(CountMarks(), 0u);
}

TEST_F(SurfaceMarksTest, ShotHitsThePaneInFrontOfAWall)
{
    constexpr std::uint32_t kGlass = 55;
    BFRayCastResult hit;
    const BFRay ray = {{11, 7, 2}, {1, 0, 0}};
    ASSERT_TRUE(BFSimScene::Get()->CastRay(ray, hit, 9, nullptr, kShotRay));
    EXPECT_EQ(hit.mMaterial, kGlass);
}
