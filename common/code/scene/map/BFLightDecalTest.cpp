/*
 * Projects a square pattern onto a floor and checks the size of the cut-out mesh, its rotation and
 * two cases in which Build must fail. The fixture sets up a decal that can be built, and each test
 * changes only the fields it is about.
 */
#include "common/code/scene/map/TestMap.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gtest/gtest.h>

namespace {

// A lamp 3 above the floor projects a pattern of 2 by 2 downwards.
class BFLightDecalTest : public testing::Test {
protected:
    BFLightDecalTest()
    {
        mFloor->GetPart(0).ComputeFacePlanes();
        mFloor->ComputeLocalSphere();
        mFloor->RefreshNoHook();
        mDecal.mProjection = BFLightDecal::kParallel;
        mDecal.mPosition = {5, 5, 3};
        mDecal.mOrientation.SetFromAxisAngle({0, 1, 0}, kBFPi / 2); // the x axis points down
        mDecal.mWidth = mDecal.mHeight = 2;
        mDecal.mRange = 5;
        mDecal.mTextureName = "window.bfb";
    }

    // The order of these members matters: the room's initializer uses both the floor and the
    // scene.
    TestRenderer mRenderer;
    BFRef<BFPolygonalModelBase> mFloor =
        MakePane({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}, {0, 0, 1});
    BFMapScene mScene;
    BFRoom& mRoom = mScene.CreateRoom(mFloor);
    BFLightDecal mDecal;
};

TEST_F(BFLightDecalTest, ClipsItsPatternFromTheFloorAndRotatesIt)
{
    mDecal.mRotationSpeed = -30; // the sign is ignored
    ASSERT_TRUE(mDecal.Build(mRoom));
    BFPolygonalModelBase& model = *mDecal.GetModel();
    const BFBox box = model.GetLocalBox();
    // The lamp is above (5, 5) and the pattern reaches 1 to each side, hence 4 to 6.
    EXPECT_EQ(box.min, (BFVector3{4, 4, 0}));
    EXPECT_EQ(box.max, (BFVector3{6, 6, 0}));

    // A copy, because the animation changes the coordinates in place.
    const std::vector<BFVector2> before = model.GetPart(0).Get<kTextureSets>()[0];
    mDecal.AnimateProjection(500); // a quarter turn
    const std::vector<BFVector2>& after = model.GetPart(0).Get<kTextureSets>()[0];
    ASSERT_EQ(after.size(), before.size());
    for (std::size_t i = 0; i < after.size(); ++i) {
        // With an angle of -pi/2 an offset (u, v) from the centre becomes (v, -u), so the new x is
        // the old y and the new y is 1 minus the old x.
        EXPECT_NEAR(after[i].x, before[i].y, 1e-4f) << i;
        EXPECT_NEAR(after[i].y, 1 - before[i].x, 1e-4f) << i;
    }
}

TEST_F(BFLightDecalTest, IsNotBuiltIfItFallsOnNothing)
{
    // The floor is 3 below the lamp, out of this range.
    mDecal.mRange = 2;
    EXPECT_FALSE(mDecal.Build(mRoom));
    // The floor is in range again, so just the empty name can make the build fail.
    mDecal.mRange = 5;
    mDecal.mTextureName = "";
    EXPECT_FALSE(mDecal.Build(mRoom));
}

} // namespace
