/*
 * Builds small skies from the helper points of each test, then checks what the renderer records
 * and what the sky reports. The fixture registers a dome model, writes a sky file that refers to
 * it and sets up a camera away from the origin. The tests advance the sky with Update, so all
 * timing follows from the frame times they pass.
 */
#include "common/code/scene/map/BFSky.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFMatrix43.h"
#include "common/code/scene/geometry/BFPolygonalModel.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/view/BFSceneCamera.h"
#include "common/code/scene/view/TestRenderer.h"
#include "platform/os/TestFolder.h"
#include "tools/makedata/Bytes.h"

#include <gtest/gtest.h>

namespace {

// A sky file whose dome is already cached.
std::string MakeSkyFile()
{
    // The geometry list is empty and the dome's chunk gives a name, which has to match the model
    // that Build registers.
    const std::string dome = Chunk(46, 1, "dome", Bytes(std::uint8_t(1)));
    const auto group = [](const BFString& name, const std::string& child) {
        return Chunk(47, 1, name, Bytes(BFString(), BFMatrix43(), 1u, child));
    };
    return Bytes(BFString("BeginPOB"), 0u, 0u, BFString("BeginModel"),
                 Chunk(kMaterialListChunk, 2, "", Bytes(0u, 0u)), Chunk(kGeometryListChunk, 1, "", Bytes(0u)),
                 BFString("EndModel"),
                 Chunk(kNodeTreeChunk, 1, "", Bytes(1u, group("sky", group("<skybox>", dome)))));
}

class BFSkyTest : public testing::Test {
protected:
    // The model has to be registered, with its helper points, before Initialize loads the file
    // that names it.
    void Build(std::initializer_list<BFHelperPoint> points)
    {
        auto dome = BFRef<BFPolygonalModel>::Take(new BFPolygonalModel);
        dome->BuildBox({5, 5, 5});
        dome->SetName("dome");
        dome->GetHelperPoints() = points;
        BFModelManager::Get().AddModel(*dome);
        TestFolder::Write("data/night.pob", MakeSkyFile());
        BFFileSystem::Get().BuildRoots("data/");
        ASSERT_TRUE(mSky.Initialize("night.pob"));
        mCamera.mNear = 1;
        mCamera.mFar = 100;
        mCamera.mCulling = false;
        mCamera.SetLookAt({7, 8, 9}, {8, 8, 9}, {0, 0, 1});
        mCamera.UpdateMatrices();
    }
    std::size_t CountDrawn()
    {
        mRenderer.mDrawn.clear();
        mSky.DrawSky(mCamera, 0);
        return mRenderer.mDrawn.size();
    }

    TestFolder mFolder;
    TestRenderer mRenderer;
    BFSceneCamera mCamera;
    BFSky mSky;
};

// The sun's position has length 5, so its direction is (0, 3, 4) / 5. The glow is placed relative
// to the eye: (7, 8, 9) + (0, 3, 4) = (7, 11, 13).
TEST_F(BFSkyTest, FollowsTheEyeAndHasASun)
{
    Build({{.name = "sun[2][shine.bfb]", .position = {0, 3, 4}}});
    EXPECT_EQ(mSky.GetBody(), BFSky::kSun);
    EXPECT_EQ(mSky.GetSunDirection(), (BFVector3{0, 0.6f, 0.8f}));
    ASSERT_EQ(CountDrawn(), 3u); // the dome, the glow and the disc
    EXPECT_EQ(mRenderer.mDrawn[0].position, (BFVector3{7, 8, 9}));
    EXPECT_EQ(mRenderer.mDrawn[1].position, (BFVector3{7, 11, 13}));
    // Drawing the sky must leave the camera with the near distance set in Build.
    EXPECT_EQ(mCamera.GetView().nearDistance, 1);
    mRenderer.mDrawn.clear();
    mSky.DrawLensFlare(mCamera, 0);
    ASSERT_EQ(mRenderer.mDrawn.size(), 1u);
    const auto& flare = static_cast<const BFGeometry&>(*mRenderer.mDrawn[0].geometry);
    EXPECT_FLOAT_EQ(flare.GetOwner()->GetLocalBox().max.z, 12); // six times its size
}

TEST_F(BFSkyTest, ShowsTheSunRatherThanTheMoon)
{
    // The moon comes first and would give the direction (0, 0.8, 0.6), so taking the first body
    // found would fail here.
    Build({{.name = "moon", .position = {0, 4, 3}}, {.name = "sun", .position = {0, 3, 4}}});
    EXPECT_EQ(mSky.GetBody(), BFSky::kSun);
    EXPECT_EQ(mSky.GetSunDirection(), (BFVector3{0, 0.6f, 0.8f}));
}

TEST_F(BFSkyTest, StrikesOnRequestWithoutLightningDefinitions)
{
    Build({});
    mSky.SetLightning(true);
    mSky.Update(20);
    EXPECT_EQ(CountDrawn(), 1u); // no automatic strikes
    EXPECT_GE(mSky.Strike(0, -1), 0.75f);
    // The first flash has then risen to 0.2 / 0.25 = 0.8, and the next has not begun.
    mSky.Update(0.2f);
    EXPECT_GT(mSky.GetFlashBrightness(), 0.5f);
    EXPECT_GT(CountDrawn(), 1u);
}

TEST_F(BFSkyTest, FlareFollowsTheOcclusionOfTheSun)
{
    Build({{.name = "sun", .position = {0, 3, 4}}});
    mSky.SetSunOcclusion(0.7f, false);
    mSky.Update(-1); // time runs backwards when a saved game is loaded
    EXPECT_EQ(mSky.GetFlareIntensity(), 1);
    // The intensity falls by 2 per second towards 1 - 0.7 = 0.3 and stops there instead of
    // overshooting to 0.2.
    for (const float expected : {0.8f, 0.6f, 0.4f, 0.3f, 0.3f}) {
        mSky.Update(0.1f);
        EXPECT_NEAR(mSky.GetFlareIntensity(), expected, 1e-5f);
    }
    EXPECT_EQ(mSky.GetFlareIntensity(1), 1); // the other player stands elsewhere
    // At the gradual rate this step would only reach 0.32.
    mSky.SetSunOcclusion(0, true);
    mSky.Update(0.01f);
    EXPECT_EQ(mSky.GetFlareIntensity(), 1);
}

TEST_F(BFSkyTest, StrikesHaveFlashesAndBoltsAndEndInTime)
{
    Build({{.name = "lightning[1][0][16][1][15][1][255][128][0]", .position = {0, 0, 30}}});
    ASSERT_EQ(mSky.GetLightningDefinitions().size(), 1u);
    EXPECT_FLOAT_EQ(mSky.GetLightningDefinitions()[0].spread, kBFPi / 12);
    // Strikes are random, so one round would prove little. Twenty strikes also need far more than
    // the nine flashes of the pool, so finished ones have to be freed.
    for (int i = 0; i < 20; ++i) {
        const int kind = i % 2;
        const float duration = mSky.Strike(kind, -1);
        EXPECT_GE(duration, 0.75f);
        float brightest = 0;
        std::size_t most = 0;
        for (float time = 0; time < duration; time += 0.05f) {
            mSky.Update(0.05f);
            brightest = std::max(brightest, mSky.GetFlashBrightness());
            most = std::max(most, CountDrawn() - 1);
        }
        EXPECT_GT(brightest, 0.7f);
        // Flashes count from the start of a strike, even while they wait, so all three or both are
        // seen together; at most two bolts come on top.
        EXPECT_GE(most, kind == 0 ? 3u : 2u);
        EXPECT_LE(most, 5u);
        for (int step = 0; step < 10; ++step) { // phases only end in an update
            mSky.Update(0.05f);
        }
        EXPECT_EQ(mSky.GetFlashBrightness(), 0);
        EXPECT_EQ(CountDrawn(), 1u);
    }
    EXPECT_EQ(mSky.Strike(2, 0), 0);
}

} // namespace
