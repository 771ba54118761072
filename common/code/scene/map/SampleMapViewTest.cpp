#include "common/code/animation/AnimationController.h"
#include "common/code/core/BFB.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFEnvironmentFile.h"
#include "common/code/framework/TestManagers.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/loaders/MAPLoader.h"
#include "common/code/scene/map/SceneFunctions.h"
#include "common/code/scene/map/TestMap.h"
#include "common/code/scene/nodes/BFCounter.h"
#include "common/code/scene/view/BFDrawBatchList.h"
#include "common/code/scene/view/BFSceneCamera.h"
#include "common/code/scene/view/BFSortedDrawQueue.h"
#include "platform/graphics/DrawingProbe.h"
#include "platform/os/System.h"
#include "platform/os/TestFolder.h"

namespace {

// Draws the sample map with the real renderer. Pictures are larger if DumpPicture is to save them.
class SampleMapView : public testing::Test {
protected:
    struct Place {
        const char* room;
        BFVector3 eye, target;
    };
    struct View {
        gfx::Picture picture;
        std::uint32_t drawCount;
    };

    explicit SampleMapView(std::uint32_t features = 0) // see BFRenderer::Feature
    {
        std::filesystem::create_directory_symlink(GetProgramFolder() + "data", "data");
        BFFileSystem::Get().BuildRoots("data/");
        BFEnvironmentFile surroundings;
        EXPECT_TRUE(surroundings.Load("data/map/yard.env"));

        const gfx::Mode mode = std::getenv("GRAPHICS_DUMP") ? gfx::Mode{.width = 1024, .height = 768}
                                                            : gfx::Mode{.width = 256, .height = 192};
        EXPECT_TRUE(mRenderer.Initialize(gfx::Device::Open("offscreen", nullptr, mode), mode));
        mRenderer.SetTextureFilterType(2);
        mRenderer.SetFeatures(features);
        const BFEnvironmentFile::Fog& fog = surroundings.mFog;
        mRenderer.SetFog(
            {.mode = BFDirect3DRenderer::Fog::kLinear,
             .color = {float(fog.mRed) / 255, float(fog.mGreen) / 255, float(fog.mBlue) / 255, 1},
             .start = fog.mNear,
             .end = fog.mFar});
        mRenderer.FogOn();
        mCamera.mFieldOfView = 75 * kBFPi / 180;
        mCamera.mNear = 0.1f;
        mCamera.mFar = surroundings.mFarPlane;
        mCamera.mViewport = {0, float(mode.width), 0, float(mode.height)};
        mCamera.SetDrawQueue(&mQueue);
        mCamera.SetBatchList(&mBatches);
        mCamera.mSortedDraw = mCamera.mBatching = true;

        std::istringstream rest;
        std::uint32_t word = 0;
        EXPECT_TRUE(MAPLoader().LoadWithSim("data/map/" + surroundings.mMapFile, rest, word, {}));
        EXPECT_TRUE(BFMapScene::Get()->CreateSky(surroundings.mSkyBoxFile));
    }
    ~SampleMapView() override { BFMapScene::Destroy(); }

    static void OpenDoors()
    {
        for (const std::unique_ptr<Actor>& actor : BFMapScene::Get()->GetActors()) {
            AnimationController* const door = actor->mNode->GetAnimationController();
            if (door) { // other objects don't move
                door->Update(10);
                actor->mNode->UpdateTransform();
            }
        }
    }

    View Look(const Place& place)
    {
        BFMapScene& scene = *BFMapScene::Get();
        mCamera.mRoom = scene.FindRoomByName(place.room);
        mCamera.SetLookAt(place.eye, place.target, {0, 0, 1});
        mCamera.UpdateMatrices();
        static const BFE::Counter::CounterData& sDraws = BFE::Counter::Create("Rendering_Primitive");
        const std::uint32_t before = sDraws.mCurrent;
        mRenderer.BeginFrame();
        mRenderer.SetColorWriteMask(true, true, true, false); // alpha would leave holes in the picture
        mCamera.Apply();
        scene.BuildSceneImages(mCamera);
        for (std::size_t left = scene.GetImages().size(); left > 0; --left) {
            const std::size_t image = scene.NextImageToDraw();
            mCamera.BeginListener();
            scene.DrawSceneImage(mCamera, image, scene.ImageNeedsSky(image));
            mCamera.EndListener();
            scene.DrawMirrorSurfaces(mCamera, image);
        }
        gfx::Device& device = mRenderer.GetDevice();
        View view = {gfx::TakePicture(device, *device.GetBackBuffer()), sDraws.mCurrent - before};
        mRenderer.EndFrame();
        return view;
    }
    View LookWithoutPortals(const Place& place)
    {
        BFMapScene::Get()->mRenderFlags |= BFMapScene::kNoPortals;
        View view = Look(place);
        BFMapScene::Get()->mRenderFlags &= ~std::uint32_t(BFMapScene::kNoPortals);
        return view;
    }

    static void AddThing(const char* room, const BFVector3& position, const BFRef<BFXformObject>& model)
    {
        ASSERT_TRUE(model);
        Actor& actor = BFMapScene::Get()->CreateActor();
        const auto node = CreateSceneNode();
        node->AddChild(model);
        node->SetPosition(position);
        node->UpdateTransform();
        actor.mKind = Actor::Kind::WorldNode;
        actor.mNode = node;
        actor.SetRoom(BFMapScene::Get()->FindRoomByName(room));
    }

    TestManagers mManagers; // for the clock that animates textures
    TestFolder mFolder;
    BFDirect3DRenderer mRenderer;
    BFSceneCamera mCamera;
    BFSortedDrawQueue mQueue;
    BFDrawBatchList mBatches;
};

// Walks from the yard through the door and the passage into all rooms.
TEST_F(SampleMapView, PortalCullingHidesNothingVisible)
{
    constexpr float kEye = 1.85f, kLookout = 2.4f;
    const Place kWalk[] = {
        {"yard", {1.5f, 10.5f, kEye}, {14, 4, 1.5f}},
        {"yard", {13.2f, 1.2f, kLookout + kEye}, {3, 8, 0}},
        {"yard", {4, 6, kEye}, {7.5f, 1, 1}},
        {"yard", {12.8f, 3.5f, kEye}, {2, 9, 1.5f}},
        {"yard", {10.8f, 9.6f, kEye}, {14, 9, 1.7f}},
        {"hall", {14.02f, 9, kEye}, {22, 9, 1.5f}},   // in the door
        {"hall", {14.5f, 7, kEye}, {16.3f, 8, 1.5f}}, // beside the open door, which belongs to the yard
        {"hall", {21, 11, kEye}, {14, 8, 1.2f}},
        {"hall", {15, 11, kEye}, {20, 6, 1.2f}},
        {"store", {18, 5.98f, kEye}, {18, 0, 1.2f}}, // in the passage
        {"store", {21, 1, kEye}, {17, 6, 1.2f}},
        {"store", {15, 5, kEye}, {21, 1, 1}},
    };
    OpenDoors();
    std::uint32_t drawn = 0, all = 0;
    for (const Place& place : kWalk) {
        const View seen = Look(place), whole = LookWithoutPortals(place);
        std::size_t differences = 0;
        for (std::size_t i = 0; i < whole.picture.argb.size(); ++i) {
            differences += seen.picture.argb[i] != whole.picture.argb[i];
        }
        EXPECT_LT(differences, 5u) << place.eye; // pixels where walls of two rooms meet
        drawn += seen.drawCount;
        all += whole.drawCount;
    }
    EXPECT_LT(drawn, all * 7 / 8); // the store is visible from the yard
}

TEST_F(SampleMapView, ShowsModelsAddedAfterLoading)
{
    const Place place = {"yard", {5.5f, 9.2f, 1.5f}, {7.5f, 9.2f, 1.1f}};
    const gfx::Picture before = Look(place).picture;
    AddThing("yard", {6.3f, 9.6f, 1.4f}, BFQOBLoader().Load("rifle.qob", {}, true));
    AddThing("yard", {6.3f, 9.1f, 1.4f}, BFQOBLoader().Load("frag.qob", {}, true));
    AddThing("yard", {7, 8.7f, 0.9f}, POBLoader().Load("waypoint_icon.pob", false, {}));
    const gfx::Picture after = Look(place).picture;
    const std::size_t width = std::size_t(after.width);
    for (std::size_t third = 0; third < 3; ++third) {
        std::size_t changed = 0;
        for (std::size_t i = 0; i < after.argb.size(); ++i) {
            changed += i % width * 3 / width == third && after.argb[i] != before.argb[i];
        }
        EXPECT_GT(changed, after.argb.size() / 1000) << third;
    }

    BFRoom& yard = *BFMapScene::Get()->FindRoomByName("yard");
    AddDebugMarkerModel(yard.GetDynamicChildren());
    SetGroupChildPosition(yard.GetDynamicChildren(), 0, {8, 10.4f, 1});
    yard.GetDynamicChildren().UpdateTransform();
    EXPECT_NE(Look(place).picture.argb, after.argb);
    ClearRoomChildren(yard);
    EXPECT_EQ(Look(place).picture.argb, after.argb);
}

TEST_F(SampleMapView, WallsDoNotCoverPostersOfObjects)
{
    const Place place = {"yard", {7, 9, 1.7f}, {7, 12, 1.7f}};
    const auto getRed = [&] {
        const gfx::Picture picture = Look(place).picture;
        return int(picture.At(picture.width / 2, picture.height / 2) >> 16 & 255);
    };
    const int before = getRed();
    BFPCMaterialDescEx look;
    look.SetBlend(look.kSrcAlpha, look.kInvSrcAlpha);
    look.SetDepthState(true, look.kDepthLessEqual, false, 0); // walls drawn later would be visible instead
    const auto poster = MakePane({{1, 0, -1}, {1, 0, 1}, {-1, 0, 1}, {-1, 0, -1}}, {0, -1, 0});
    poster->GetSubMesh(0)->SetMaterial(mRenderer.FindOrCreateMaterial(look).Get());
    poster->SetSubMeshColour(0, {1, 0, 0, 0.5f});
    poster->SetBatchedDraw(true, true); // as the loader does it for parts that lie on a surface
    AddThing("yard", {7, 11.9f, 1.7f}, poster);
    EXPECT_GT(getRed(), before + 20);
}

// Larger ones would be drawn last, over the smoke and flashes before them.
TEST_F(SampleMapView, LargeSeeThroughPartsAreDrawnFirst)
{
    constexpr float kLargest = 2;
    for (const std::unique_ptr<BFRoom>& room : BFMapScene::Get()->GetRooms()) {
        for (std::uint32_t i = 0; i < room->GetModel()->GetSubMeshCount(); ++i) {
            BFGeometry& part = *room->GetModel()->GetSubMesh(i);
            EXPECT_TRUE(!part.IsSortedDraw() || part.GetQueuePriority() > 0 ||
                        part.GetWorldSphere().radius < kLargest)
                << room->GetName() << ' ' << i;
        }
    }
}

TEST_F(SampleMapView, SmokeCoversTheFenceBehindIt)
{
    const Place place = {"yard", {3.3f, 3.5f, 0.9f}, {3.3f, 6.3f, 0.9f}};
    BFPCMaterialDescEx look;
    look.SetBlend(look.kSrcAlpha, look.kInvSrcAlpha);
    look.SetDepthState(true, look.kDepthLessEqual, false, 0);
    const auto puff =
        MakePane({{0.3f, 0, -0.3f}, {0.3f, 0, 0.3f}, {-0.3f, 0, 0.3f}, {-0.3f, 0, -0.3f}}, {0, -1, 0});
    puff->GetSubMesh(0)->SetMaterial(mRenderer.FindOrCreateMaterial(look).Get());
    puff->SetSubMeshColour(0, {1, 0, 0, 1});
    puff->SetSortedDraw(true, true);
    AddThing("yard", {3.3f, 6.1f, 0.9f}, puff);
    const gfx::Picture picture = Look(place).picture;
    const int x = picture.width / 2, y = picture.height / 2;
    for (int i = -8; i <= 8; ++i) {
        EXPECT_TRUE(gfx::IsNear(picture.At(x + i, y + i), picture.At(x, y))) << i;
    }
}

// Otherwise the alpha test would drop thin wires where they are drawn from small mip levels.
TEST_F(SampleMapView, FenceIsAsDenseInTheDistance)
{
    BFB picture;
    ASSERT_TRUE(picture.LoadFile("data/textures/fence.bfb"));
    const auto isSolid = [&picture](BFPixel pixel) {
        return pixel.alpha >= picture.GetProperties().mAlphaReference;
    };
    const auto getSolidPart = [&](std::uint32_t level) {
        const std::vector<BFPixel> pixels = picture.ConvertTo32(
            picture.GetLevel(level), picture.GetWidth() >> level, picture.GetHeight() >> level);
        return float(std::ranges::count_if(pixels, isSolid)) / float(pixels.size());
    };
    for (std::uint32_t level = 1; level <= picture.GetLevelCount(); ++level) {
        EXPECT_NEAR(getSolidPart(level), getSolidPart(0), 0.05f) << level;
    }
}

class SampleMapMirrors : public SampleMapView {
protected:
    SampleMapMirrors() : SampleMapView(BFRenderer::kReflections | 0x7F00) {} // mirrors show everything
};

// The object is behind the eye, or above the view.
TEST_F(SampleMapMirrors, ReflectObjectsOutOfView)
{
    const struct {
        const char* name;
        Place place;
        BFVector3 thing;
    } kCases[] = {
        {"over the basin", {"hall", {18.4f, 10.5f, 1.7f}, {18.4f, 12, 1.7f}}, {18.4f, 9.5f, 1.7f}},
        {"puddle", {"yard", {2.5f, 7.8f, 1.7f}, {5, 7.8f, 0}}, {8, 7.8f, 3.5f}},
    };
    for (const auto& c : kCases) {
        const gfx::Picture before = Look(c.place).picture;
        const auto ball = BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase);
        ball->BuildSphere(12, 0.3f);
        ball->GetSubMesh(0)->SetMaterial(mRenderer.FindOrCreateMaterial({}).Get());
        ball->SetSubMeshColour(0, {1, 0, 0, 1});
        AddThing(c.place.room, c.thing, ball);
        const gfx::Picture after = Look(c.place).picture;
        std::size_t redder = 0;
        for (std::size_t i = 0; i < after.argb.size(); ++i) {
            const auto getRed = [i](const gfx::Picture& picture) { return int(picture.argb[i] >> 16 & 255); };
            redder += getRed(after) > getRed(before) + 20;
        }
        EXPECT_GT(redder, after.argb.size() / 2000) << c.name;
    }
}

} // namespace
