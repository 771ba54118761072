#include "common/code/animation/BFCharacterDataMgr.h"
#include "common/code/animation/MotionManager.h"
#include "common/code/animation/TestPeopleData.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/MaterialProbe.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/map/SceneFunctions.h"
#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/scene/view/BFSceneCamera.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "platform/graphics/DrawingProbe.h"

#include <cmath>
#include <sstream>

namespace {

constexpr float kScale = 1.11f;
constexpr float kFrame = 1.0f / 60;

// The soldier of the sample data, with all motions of people.
class People : public testing::Test {
protected:
    People()
    {
        EXPECT_TRUE(BFCharacterDataMgr::RegisterSkeletonFile("data/character/character.skl", kScale));
        mManager.SetMotionTable(&mData.mMotions);
    }
    ~People() override
    {
        BFCharacterDataMgr::ClearCharacters();
        BFCharacterDataMgr::ClearSkeletons();
    }

    void Advance(float seconds)
    {
        mManager.Update(seconds, true, nullptr);
        mManager.EvaluatePose();
        mManager.ApplyBoneOverrides();
    }
    const BFVector3& GetBone(const char* name)
    {
        return mManager.GetSkeleton()->FindBone(name)->world.translation;
    }

    TestPeopleData mData;
    MotionManager mManager{7, kScale};
};

struct Walk {
    const char* name;
    std::uint16_t motion;
    std::uint8_t axes;
    float speed; // playback speed
    BFVector3 velocity;
};
const Walk kWalks[] = {
    {"walk", 32, 1, 1, {2, 0, 0}},
    {"back", 33, 1, 1, {-1.6f, 0, 0}},
    {"run", 34, 1, 1, {4.2f, 0, 0}},
    {"right", 57, 2, 1, {0, -1.4f, 0}},
    {"crouched", 308, 1, 0.7f, {1.4f, 0, 0}},
    {"civilian", 48, 1, 1, {1.3f, 0, 0}},
};

TEST_F(People, FeetDoNotSlideWhileWalking)
{
    ASSERT_TRUE(mManager.LoadCharacter("soldier.chr", 0, 0, nullptr));
    for (const Walk& walk : kWalks) {
        SCOPED_TRACE(walk.name);
        mManager.StopAllMotions();
        ASSERT_TRUE(mManager.PlayMotion(
            walk.motion, {.speed = walk.speed, .axisMask = walk.axes, .loops = true, .isImmediate = true}));
        BFVector3 body, stand;
        float slide = 0, stood = 0;
        for (int frame = 0; frame < 180; ++frame) {
            Advance(kFrame);
            body += kFrame * mManager.GetRootVelocity();
            const BFVector3 foot = body + GetBone("l_foot"), toe = body + GetBone("l_toe");
            const bool stands = std::abs(foot.z - 0.094f) < 0.004f && std::abs(toe.z - 0.028f) < 0.004f;
            stand = stands && stood > 0 ? stand : foot;
            stood = stands ? stood + 1 : 0;
            slide = std::max(slide, stands ? BFVector3::Distance(foot, stand) : 0);
        }
        EXPECT_LT(BFVector3::Distance(body, 3 * walk.velocity), 0.1f) << body;
        EXPECT_GT(slide, 0); // the foot has stood on the ground
        EXPECT_LT(slide, 0.02f);
    }
}

TEST_F(People, HoldTheirWeaponWhileWalking)
{
    ASSERT_TRUE(mManager.LoadCharacter("soldier.chr", 0, 0, nullptr));
    const auto getHand = [&] { return GetBone("r_hand") - GetBone("chest"); };
    const auto play = [&](std::uint16_t motion, std::uint8_t layer) {
        mManager.PlayMotion(motion, {.blendFrames = 10, .layer = layer, .loops = true, .isImmediate = true});
        for (int frame = 0; frame < 60; ++frame) {
            Advance(kFrame);
        }
    };
    play(48, 0);
    const BFVector3 swinging = getHand();
    play(129, 4);
    const BFVector3 aiming = getHand();
    EXPECT_LT(swinging.z, -0.2f);
    EXPECT_GT(aiming.z, 0.1f);
    EXPECT_GT(aiming.x, 0.1f);
    mManager.StopMotion(4, 129, true, false);
    play(48, 0);
    EXPECT_LT(getHand().z, -0.2f);
}

TEST_F(People, ChangeMotionsWithoutAJump)
{
    constexpr std::uint16_t kStand = 7, kCrouch = 293, kWalk = 32, kWalkBack = 33, kRun = 34, kRight = 57;
    ASSERT_TRUE(mManager.LoadCharacter("soldier.chr", 0, 0, nullptr));
    mManager.LinkLayers(0, 1);
    const auto play = [this](std::uint16_t motion, std::uint8_t layer) {
        mManager.PlayMotion(
            motion, {.blendFrames = 10, .axisMask = 3, .layer = layer, .loops = true, .isImmediate = true});
    };
    const auto findLeap = [this](int frames) { // the farthest that a knee moves in a frame
        float leap = 0;
        for (BFVector3 last = GetBone("l_calf"); frames > 0; --frames, last = GetBone("l_calf")) {
            Advance(kFrame);
            leap = std::max(leap, BFVector3::Distance(GetBone("l_calf"), last));
        }
        return leap;
    };
    play(kStand, 2);
    findLeap(30);
    play(kCrouch, 2);
    findLeap(2);
    play(kStand, 2);
    EXPECT_LT(findLeap(20), 0.08f) << "stands again";
    play(kCrouch, 2);
    findLeap(2);
    mManager.StopMotion(2, kCrouch, true, false);
    EXPECT_LT(findLeap(2), 0.08f) << "stops";
    std::stringstream saved;
    mManager.WriteState(saved, {});
    mManager.ReadState(saved);
    EXPECT_LT(findLeap(3), 0.08f) << "in a loaded game";
    findLeap(30);
    play(kWalk, 0);
    play(kRight, 1);
    findLeap(25);
    play(kWalkBack, 0);
    EXPECT_LT(findLeap(20), 0.08f) << "walks back";

    mManager.StopMotion(1, kRight, true, false);
    findLeap(33);
    play(kWalk, 0);
    findLeap(3); // the old motion is still fading out
    mManager.StopMotion(0, kWalk, true, false);
    MotionLayer& layer = mManager.GetLayer(0);
    const float phase = layer.GetState(layer.FindMotion(kWalk)).frame / mManager.GetMotionLastFrame(kWalk);
    const MotionState* const run = mManager.PlayMotion(
        kRun, {.blendFrames = 10, .loops = true, .isImmediate = true, .syncsPhase = true});
    ASSERT_TRUE(run);
    EXPECT_NEAR(run->startFrame / mManager.GetMotionLastFrame(kRun), phase, 0.01f) << "runs on";
}

TEST_F(People, KeepDiagonalStepsInPhase)
{
    struct Ways {
        std::uint16_t ahead, aside;
        bool isForward; // playback of the sideways motion
    };
    ASSERT_TRUE(mManager.LoadCharacter("soldier.chr", 0, 0, nullptr));
    mManager.LinkLayers(0, 1);
    for (const auto& [ahead, aside, isForward] : {Ways{32, 57, true}, {33, 56, false}}) {
        mManager.StopAllMotions();
        mManager.PlayMotion(ahead, {.axisMask = 1, .loops = true, .isImmediate = true});
        mManager.PlayMotion(
            aside, {.axisMask = 2, .layer = 1, .loops = true, .isImmediate = true, .isForward = isForward});
        float walked = 0, slid = 0;
        for (int i = 0; i < 300; ++i) { // both motions loop several times, hardly ever in the same frame
            const BFVector3 left = GetBone("l_foot"), right = GetBone("r_foot");
            Advance(kFrame);
            const BFVector3 way = kFrame * mManager.GetRootVelocity();
            ASSERT_GT(std::abs(way.x), 0.5f * kFrame) << ahead << " stands still, " << i;
            const bool isOnLeft = GetBone("l_foot").z < GetBone("r_foot").z;
            walked += way.Length();
            slid += (way + (isOnLeft ? GetBone("l_foot") - left : GetBone("r_foot") - right)).Length();
        }
        EXPECT_LT(slid, 0.6f * walked) << ahead;
    }
}

TEST_F(People, AttachmentPointsFollowTheirBones)
{
    ASSERT_TRUE(mManager.LoadCharacter("soldier.chr", 0, 0, nullptr));
    const BFVector3 place = {0.1f, 0.2f, 1};
    BFSkinnedModel& model = *mManager.GetCharacter(0, 0);
    model.SetAttachmentPoints({{"by the first", place, {}, 0, {}, {}},
                               {"by one", place, {}, 1, {7}, {0.2f}}, // its weight does not matter
                               {"by two", place, {}, 2, {7, 9}, {0.5f, 0.5f}}});
    for (const AttachmentPoint& point : model.GetAttachmentPoints()) {
        SCOPED_TRACE(point.name);
        const auto found = mManager.FindAttachmentPoint(point.name.View());
        ASSERT_TRUE(found);
        const BonePlace at = mManager.GetAttachmentPlace(*found); // still in the bind pose
        EXPECT_LT(BFVector3::Distance(at.translation, place), 1e-3f);
        EXPECT_GT(std::abs(at.rotation.w), 0.999f);
    }
}

TEST_F(People, ModelsRejectSkeletonsThatLackTheirBones)
{
    BFString rootBone;
    const BFRef<BFSkinnedModel> model = CharacterLoader(kScale).LoadCharacterCHR("soldier.chr", rootBone);
    ASSERT_TRUE(model);
    EXPECT_EQ(rootBone, "root_pelvis");
    EXPECT_TRUE(model->SetSkeleton(BFCharacterDataMgr::CreateSkeletonInstance(rootBone)));
    const auto short_ = std::make_shared<Skeleton>();
    short_->bones.resize(3);
    short_->SetupBindPose(1);
    EXPECT_FALSE(model->SetSkeleton(std::make_shared<SkeletonInstance>(short_)));
}

// A person in ambient light, in front of a camera. Each shot fills a part of the picture.
class Studio {
public:
    Studio(int width, int height)
    {
        const gfx::Mode mode = {.width = width, .height = height};
        EXPECT_TRUE(mRenderer.Initialize(gfx::Device::Open("offscreen", nullptr, mode), mode));
        mNode = CreateSceneNode();
        mLight = BFRef<BFLightNode>::Take(new BFLightNode); // the node does not keep it alive
        mLight->mKind = BFLightNode::kAmbient;
        mSun->mKind = BFLightNode::kDirectional; // shines along x
        mSun->ComputeWorldTransform();
        mNode->AddPassEntry(*mLight, 0);
        mCamera.mNear = 1;
        mCamera.mFar = 10;
        mCamera.mCulling = false;
    }
    void AddSun()
    {
        mRenderer.SetFeature(BFRenderer::kWorldPixelLights, true);
        mNode->AddPassEntry(*mSun, 0);
    }
    BFRef<BFSurface> MakeTexture(std::uint32_t argb) { return MakeStripedTexture(mRenderer, argb); }
    void Add(BFSkinnedModel* model) { mNode->AddChild(BFRef<BFXformObject>(model)); }
    void Begin()
    {
        mNode->UpdateTransform();
        mRenderer.BeginFrame();
        mRenderer.GetDevice().Clear(gfx::ClearTarget | gfx::ClearDepth, 0, 1, 0);
    }
    void Shoot(const BFVector3& eye, const BFVector3& target, float fieldOfView, const BFRect& part)
    {
        mCamera.SetLookAt(eye, target, {0, 0, 1});
        mCamera.mFieldOfView = fieldOfView;
        mCamera.mAspect = (part.maxX - part.minX) / (part.maxY - part.minY);
        mCamera.mViewport = part;
        mCamera.UpdateMatrices();
        mCamera.Apply();
        mNode->Draw(mCamera, 0);
    }
    gfx::Picture End()
    {
        gfx::Device& device = mRenderer.GetDevice();
        gfx::Picture picture = gfx::TakePicture(device, *device.GetBackBuffer());
        mRenderer.EndFrame();
        return picture;
    }

private:
    BFDirect3DRenderer mRenderer;
    BFRef<BFGroupNode> mNode;
    BFRef<BFLightNode> mLight;
    const BFRef<BFLightNode> mSun = BFRef<BFLightNode>::Take(new BFLightNode);
    BFSceneCamera mCamera;
};

bool IsDark(const gfx::Picture& picture, int x, int y)
{
    return (picture.At(x, y) & 0xFFFFFF) == 0;
}

// A flag has more bones than the shader supports.
TEST_F(People, FlagsAreDrawnToTheirCorners)
{
    constexpr int kSize = 40;
    Studio studio(kSize, kSize);
    ASSERT_TRUE(BFCharacterDataMgr::RegisterSkeletonFile("data/character/flag.skl", 1));
    BFString rootBone;
    const BFRef<BFSkinnedModel> flag = CharacterLoader(1).LoadCharacterCHR("flag.chr", rootBone);
    ASSERT_TRUE(flag && flag->SetSkeleton(BFCharacterDataMgr::CreateSkeletonInstance(rootBone)));
    studio.Add(flag.Get());
    studio.Begin();
    const BFVector3 middle = {-0.8f, 0, -0.56f};
    for (const float side : {4.0f, -4.0f}) { // the flag is only visible from one side
        studio.Shoot(middle + BFVector3{0, side, 0}, middle, 0.5f, {0, kSize, 0, kSize});
    }
    const gfx::Picture picture = studio.End();
    for (const auto& [x, y] : {std::pair(6, 11), {34, 11}, {6, 29}, {34, 29}}) {
        EXPECT_FALSE(IsDark(picture, x, y)) << x << ' ' << y;
    }
    EXPECT_TRUE(IsDark(picture, 2, 2));
}

// Only the materials of ordinary clothes have a shader that applies bones.
TEST_F(People, MirroringClothesMoveWithThem)
{
    constexpr int kSize = 80;
    Studio studio(2 * kSize, kSize);
    ASSERT_TRUE(mManager.LoadCharacter("soldier.chr", 0, 0, nullptr));
    BFSkinnedModel& soldier = *mManager.GetCharacter(0, 0);
    studio.Add(&soldier);
    mManager.PlayMotion(32, {.axisMask = 1, .loops = true, .isImmediate = true});
    Advance(20 * kFrame);
    studio.Begin();
    for (const int left : {0, kSize}) {
        studio.Shoot({1, -4.5f, 1.2f}, {0, 0, 1}, 0.5f, {float(left), float(left + kSize), 0, kSize});
        BFPCMaterialDescEx look;
        soldier.GetSubMesh(0)->GetMaterial()->WriteToDesc(look);
        look.SetSphereEnvTexture(BFRenderer::Get()->GetSurfaceManager().GetDefaultTexture(), 0.5f, 0);
        soldier.GetSubMesh(0)->SetMaterial(BFRenderer::Get()->FindOrCreateMaterial(look).Get());
    }
    const gfx::Picture picture = studio.End();
    int differences = 0;
    for (int y = 0; y < kSize; ++y) {
        for (int x = 0; x < kSize; ++x) {
            differences += IsDark(picture, x, y) != IsDark(picture, x + kSize, y);
        }
    }
    EXPECT_LT(differences, 10);
}

TEST_F(People, BumpMappedClothesShineLikeOthers)
{
    constexpr int kSize = 80;
    constexpr std::uint32_t kWhite = 0xFFFFFF, kFlat = 0xFF8080FF; // a normal map without bumps
    Studio studio(2 * kSize, kSize);
    ASSERT_TRUE(mManager.LoadCharacter("soldier.chr", 0, 0, nullptr));
    BFSkinnedModel& soldier = *mManager.GetCharacter(0, 0);
    studio.Add(&soldier);
    studio.AddSun();
    BFPCMaterialDescEx look;
    soldier.GetSubMesh(0)->GetMaterial()->WriteToDesc(look);
    look.mMaterial.mColours[2] = {1, 1, 1, 1};
    look.mMaterial.mSpecularPower = 100;
    look.mMaterial.mSpecularScale = 100;
    Advance(kFrame);
    studio.Begin();
    for (const int left : {0, kSize}) {
        soldier.GetSubMesh(0)->SetMaterial(BFRenderer::Get()->FindOrCreateMaterial(look).Get());
        studio.Shoot({-3, -3, 1}, {0, 0, 1}, 0.5f, {float(left), float(left + kSize), 0, kSize});
        look.SetNormalTexture(studio.MakeTexture(kFlat), BFPCMaterialDesc::kLinear);
    }
    const gfx::Picture picture = studio.End();
    std::array<int, 2> shining{};
    for (int y = 0; y < kSize; ++y) {
        for (int x = 0; x < 2 * kSize; ++x) {
            shining[std::size_t(x / kSize)] += (picture.At(x, y) & kWhite) == kWhite;
        }
    }
    EXPECT_GT(std::ranges::min(shining), 20);
    EXPECT_LT(shining[1], 2 * shining[0]) << "without tangents, all that faces the sun shines";
}

// Draws a film strip, larger if it is to be dumped (see DumpPicture).
TEST_F(People, AreDrawnWalking)
{
    constexpr int kSteps = 6;
    const int height = std::getenv("GRAPHICS_DUMP") ? 400 : 80, width = height / 2;
    Studio studio(kSteps * width, height);
    for (const std::size_t entry : {0, 1}) {
        ASSERT_TRUE(mManager.LoadCharacter(entry == 0 ? "soldier.chr" : "head.chr", 0, entry, nullptr));
        studio.Add(mManager.GetCharacter(0, entry));
    }
    mManager.PlayMotion(32, {.axisMask = 1, .loops = true, .isImmediate = true});
    studio.Begin();
    for (int step = 0; step < kSteps; ++step) {
        Advance(8 * kFrame);
        studio.Shoot({1, -4.5f, 1.2f}, {0, 0, 1}, 0.27f,
                     {float(step * width), float((step + 1) * width), 0, float(height)});
    }
    const gfx::Picture picture = studio.End();
    const auto isThere = [&](int step, float x, float y) { // x and y are fractions of one picture
        return !IsDark(picture, int((float(step) + x) * float(width)), int(y * float(height)));
    };
    int wideSteps = 0;
    for (int step = 0; step < kSteps; ++step) {
        EXPECT_TRUE(isThere(step, 0.5f, 0.45f)) << step; // the chest
        EXPECT_FALSE(isThere(step, 0.5f, 0.02f)) << step;
        wideSteps += !isThere(step, 0.5f, 0.8f); // between the legs
    }
    EXPECT_GT(wideSteps, 0);
    EXPECT_LT(wideSteps, kSteps);
}

} // namespace
