#include "code/main/TestGame.h"
#include "common/code/animation/AnimationController.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/material/BFMaterialProperties.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/loaders/MAPLoader.h"
#include "common/code/scene/map/TestMap.h"
#include "common/code/scene/nodes/BFRayBundleNode.h"
#include "common/code/scene/particles/BFParticleEmitter.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "platform/graphics/DrawingProbe.h"
#include "platform/os/System.h"

#include <optional>

namespace {

// The sample data with the sample map and its models, which are built together with the tests.
struct MapFolder : SampleFolder {
    MapFolder()
    {
        const std::filesystem::path made = GetProgramFolder() + "data";
        for (const char* const name : {"map", "model", "textures"}) {
            const std::filesystem::path folder = std::filesystem::path("data") / name;
            std::filesystem::remove_all(folder);
            std::filesystem::create_directory_symlink(made / name, folder);
        }
    }
};

class OzeDisplayMgrSceneTest : public testing::Test {
protected:
    OzeDisplayMgrSceneTest()
    {
        std::istringstream stream;
        std::uint32_t word = 0;
        EXPECT_TRUE(MAPLoader().LoadWithSim("data/map/yard.map", stream, word, {}));
        EXPECT_TRUE(BFMapScene::Get()->CreateSky("sky.pob"));
        mDisplay.SetDisplayMode(320, 240);
        mDisplay.SetCameraScene();
        mDisplay.SetCameraFOV(OzeGameConstants::kFieldOfView);
    }
    ~OzeDisplayMgrSceneTest() override { BFMapScene::Destroy(); }

    void LookFrom(const char* room, const BFVector3& eye)
    {
        mDisplay.SetCameraRoom(BFMapScene::Get()->FindRoomByName(room));
        mDisplay.SetCameraPosition(eye);
    }
    BFRef<BFPCPrimitive> MakePlainMaterial()
    {
        BFDirect3DRenderer& renderer = *mDisplay.GetRenderer();
        BFPCMaterialDescEx desc;
        desc.SetPrimaryTexture(renderer.GetSurfaceManager().GetDefaultTexture(), 1, desc.kClamp,
                               desc.kLinear);
        return renderer.FindOrCreateMaterial(desc);
    }
    void HangMirror() // a black mirror in front of the far wall of the hall
    {
        mMirror->SetSubMeshColour(0, {0, 0, 0, 1});
        BFMaterialProperties properties;
        properties.mMirrorKind = 1;
        mMirror->GetSubMesh(0)->SetMaterial(
            mDisplay.GetRenderer()->ShareMaterial(*MakePlainMaterial(), std::nullopt, properties).Get());
        mMirror->SetBatchedDraw(true, true); // as parts that lie on a wall are
        BFMapScene::Get()->FindRoomByName("hall")->AddMirrors(*mMirror);
    }
    gfx::Picture Draw(int viewCount)
    {
        mDisplay.BeginFrame();
        mDisplay.GetRenderer()->SetColorWriteMask(true, true, true, false); // alpha would leave holes
        for (int view = 0; view < viewCount; ++view) {
            mDisplay.RefreshCamera();
            mBody->SetHidden(true);
            mDisplay.RenderScene(false, view, viewCount);
            mBody->SetHidden(false);
        }
        mDisplay.EndFrame();
        gfx::Device& device = mDisplay.GetRenderer()->GetDevice();
        return gfx::TakePicture(device, *device.GetBackBuffer());
    }

    MapFolder mFolder;
    TestGame mGame;
    OzeDisplayMgr& mDisplay = *OzeDisplayMgr::Get();
    BFRef<BFPolygonalModelBase> mMirror =
        MakePane({{20, 9, 1}, {20, 9, 2.5f}, {20, 11, 2.5f}, {20, 11, 1}}, {-1, 0, 0});
    BFRef<BFPolygonalModelBase> mBody = BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase);
};

bool IsLit(std::uint32_t pixel)
{
    return (pixel >> 16 & 255) > 20;
}

std::ptrdiff_t CountLit(const gfx::Picture& picture)
{
    return std::ranges::count_if(picture.argb, IsLit);
}

TEST_F(OzeDisplayMgrSceneTest, DrawsTheViewOfEachPlayer)
{
    constexpr std::uint32_t kFog = 0xFF3264C8, kMarker = 0xFFFFFF66;
    LookFrom("hall", {15, 10, 1.7f});
    const gfx::Picture alone = Draw(1);
    EXPECT_GT(CountLit(alone), 320 * 240 * 9 / 10); // walls all around

    mDisplay.SetFog(0, true, 0x32, 0x64, 0xC8, 1, 4, 1);
    const gfx::Picture shared = Draw(2);
    EXPECT_TRUE(gfx::IsNear(shared.At(160, 60), kFog));
    EXPECT_TRUE(gfx::IsNear(shared.At(160, 180), alone.At(160, 120))); // the other view has no fog
    EXPECT_EQ(mDisplay.GetCamera().mViewport.maxY, 240);
    EXPECT_EQ(mDisplay.GetRenderer()->GetViewport().minY, 0);
    EXPECT_FALSE(mDisplay.GetRenderer()->IsFogOn());

    LookFrom("yard", {10, 10.5f, 1.7f});
    mDisplay.SetWaypointIconPosition({16, 10.5f, 1}); // behind the wall, in the fog
    EXPECT_FALSE(gfx::IsNear(Draw(1).At(160, 135), kMarker));
    mDisplay.ShowWaypointIcon(true);
    EXPECT_TRUE(gfx::IsNear(Draw(1).At(160, 135), kMarker));
    EXPECT_EQ(mDisplay.GetCameraZoom(), 1);
    mDisplay.SetCameraFOV(OzeGameConstants::kFieldOfView / 4);
    EXPECT_GT(mDisplay.GetCameraZoom(), 4);
    mDisplay.SetCameraOrientation(BFQuaternion().SetFromAxisAngle({0, 1, 0}, 0.1f)); // down
    EXPECT_TRUE(gfx::IsNear(Draw(1).At(160, 105), kMarker));
}

TEST_F(OzeDisplayMgrSceneTest, FurnitureIsAnimatedInEachViewThatShowsIt)
{
    struct Flag : BFXformObject, AnimationController {
        AnimationController* GetAnimationController() override { return this; }
        void Update(float) override { ++steps; }
        int steps = 0;
    };
    const auto flag = BFRef<Flag>::Take(new Flag);
    flag->SetPosition({17, 10, 1.7f});
    flag->UpdateTransform();
    Actor& actor = BFMapScene::Get()->CreateActor();
    actor.mKind = Actor::Kind::WorldNode;
    actor.mFlags |= Actor::kNotSimulated;
    actor.mNode = flag;
    actor.SetRoom(BFMapScene::Get()->FindRoomByName("hall"));
    for (const int view : {0, 1}) {
        view == 0 ? LookFrom("yard", {13, 1.5f, 1.7f}) : LookFrom("hall", {15, 10, 1.7f});
        mDisplay.RefreshCamera();
        mDisplay.RenderScene(false, view, 2);
        EXPECT_EQ(flag->steps, view);
    }
    LookFrom("hall", {20, 10, 1.7f}); // the flag is behind the player, but may come into view
    mDisplay.RefreshCamera();
    mDisplay.RenderScene(false, 0, 1);
    EXPECT_EQ(flag->steps, 2);
}

TEST_F(OzeDisplayMgrSceneTest, RoomsDoNotCoverParticlesOfTheirObjects)
{
    const auto rays = BFRef<BFRayBundleNode>::Take(new BFRayBundleNode);
    ASSERT_TRUE(rays->Rebuild(0, {.baseWidth = 1,
                                  .baseDepth = 1,
                                  .topWidth = 1,
                                  .topDepth = 1,
                                  .height = 2,
                                  .length = 2,
                                  .size = 0.2f,
                                  .alpha = 1,
                                  .firstColour = ~0u,
                                  .secondColour = ~0u,
                                  .countX = 2,
                                  .countY = 2}));
    const BFRef<BFGroupNode> steam = POBLoader().Load("pipe_steam.pob", false, {});
    ASSERT_TRUE(steam);
    LookFrom("hall", {15, 10, 1.7f});
    const gfx::Picture before = Draw(1);
    Actor& actor = BFMapScene::Get()->CreateActor();
    actor.mPosition = {17, 10, 1};
    actor.SetRoom(BFMapScene::Get()->FindRoomByName("hall"));
    for (const BFRef<BFGroupNode>& node : {BFRef<BFGroupNode>(rays), steam}) {
        actor.mNode = node;
        actor.SyncNodeTransform();
        if (BFParticleEmitter* const emitter = node->FindFirstEmitter(true)) {
            emitter->Update(0);
            emitter->Update(1);
        }
        const gfx::Picture after = Draw(1);
        std::size_t changed = 0;
        for (std::size_t i = 0; i < after.argb.size(); ++i) {
            changed += after.argb[i] != before.argb[i];
        }
        EXPECT_GT(changed, after.argb.size() / 100) << node->GetName();
    }
}

TEST_F(OzeDisplayMgrSceneTest, MirrorsWorkInEachSplitView)
{
    mDisplay.SetReflectionMode(4);
    HangMirror();
    LookFrom("hall", {15, 10, 1.7f});
    EXPECT_TRUE(IsLit(Draw(1).At(160, 120)));
    const gfx::Picture shared = Draw(2);
    EXPECT_TRUE(IsLit(shared.At(160, 60)));
    EXPECT_TRUE(IsLit(shared.At(160, 180)));
}

TEST_F(OzeDisplayMgrSceneTest, SkyIsNotDrawnOverMirrors)
{
    mDisplay.SetReflectionMode(4);
    HangMirror();
    for (const std::unique_ptr<Actor>& actor : BFMapScene::Get()->GetActors()) {
        actor->mNode->SetHidden(true); // including the door
    }
    LookFrom("yard", {12, 9.5f, 1.7f});
    const std::uint32_t seen = Draw(1).At(160, 120);
    BFMapScene::Get()->mSky->SetHidden(true);
    EXPECT_TRUE(gfx::IsNear(Draw(1).At(160, 120), seen));
}

TEST_F(OzeDisplayMgrSceneTest, OwnBodyIsOnlyVisibleInMirrors)
{
    const auto isBody = [](std::uint32_t argb) { return (argb >> 8 & 255) > 2 * (argb >> 16 & 255) + 20; };
    const BFVector3 eye = {15, 10, 1.7f};
    mDisplay.SetReflectionMode(4);
    HangMirror();
    LookFrom("hall", eye);
    mBody->BuildCube(0.5f);
    mBody->GetSubMesh(0)->SetMaterial(MakePlainMaterial().Get());
    mBody->SetSubMeshColour(0, {0, 1, 0, 1});
    Actor& actor = BFMapScene::Get()->CreateActor();
    actor.mNode = mBody;
    actor.mPosition = eye;
    actor.SetRoom(BFMapScene::Get()->FindRoomByName("hall"));
    actor.SyncNodeTransform();
    EXPECT_FALSE(isBody(Draw(1).At(160, 120)));
    mDisplay.SetOwnBody(mBody.Get());
    EXPECT_TRUE(isBody(Draw(1).At(160, 120)));
    const gfx::Picture shared = Draw(2);
    EXPECT_TRUE(isBody(shared.At(160, 60)));
    EXPECT_TRUE(isBody(shared.At(160, 180)));
    EXPECT_FALSE(isBody(shared.At(20, 60)));
}

TEST_F(OzeDisplayMgrSceneTest, CharacterTexturesAreKeptForTheNextMission)
{
    BFSurfaceManager& textures = mDisplay.GetRenderer()->GetSurfaceManager();
    const auto endMission = [&textures] {
        const BFRef<BFSurface> worn = textures.GetTexture("gear.bfb", BFPerformanceType::Character);
        PostToLocalSlot(kMsgResetMission, true, false); // the same map follows
    };
    endMission();
    EXPECT_TRUE(textures.FindTexture("gear"));
    PostToLocalSlot(kMsgMissionBuilt);
    Draw(1);
    EXPECT_FALSE(textures.FindTexture("gear")); // not used in the new mission

    endMission();
    PostToLocalSlot(kMsgGameStateChanged, BFGameStateMgr::MakeState(BFGameStateMgr::kTypeFrontEnd, 0));
    EXPECT_FALSE(textures.FindTexture("gear"));
}

TEST_F(OzeDisplayMgrSceneTest, DebugDisplaysChangeThePicture)
{
    LookFrom("hall", {15, 10, 1.7f});
    std::ptrdiff_t last = CountLit(Draw(1));
    const std::ptrdiff_t all = last;
    for (int i = 0; i < 2; ++i) {
        PostToLocalSlot(kMsgCycleRenderMode, true);
        const std::ptrdiff_t count = CountLit(Draw(1));
        EXPECT_LT(count, last / 2);
        last = count;
    }
    BFGameStateMgr& state = *BFGameStateMgr::Get();
    state.GetOptions()->mDebug.mShowFrameRate = true;
    EXPECT_EQ(CountLit(Draw(1)), last);
    state.SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kAlone)); // only while playing
    EXPECT_GT(CountLit(Draw(1)), last + 50);
    state.GetOptions()->mDebug.mShowFrameRate = false;
    PostToLocalSlot(kMsgCycleRenderMode, true);
    EXPECT_EQ(CountLit(Draw(1)), all);
}

} // namespace
