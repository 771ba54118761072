#include "code/simulation/camera/SimCamera.h"

#include "code/data/MissionFile.h"
#include "code/data/PathSteps.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/TestHuman.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

#include <gmock/gmock.h>

namespace {

using testing::FloatNear;

class SimCameraTest : public testing::Test {
protected:
    SimCameraTest()
    {
        PostToLocalSlot(kMsgPlayerTakesObject, mHuman->GetObjectID(), std::uint8_t(0));
        mCamera.Update();
    }
    ~SimCameraTest() override { OzeDisplayMgr::Destroy(); }
    void Live(float seconds)
    {
        constexpr float kFrame = 0.016f;
        for (float time = 0; time < seconds; time += kFrame) {
            mHuman.Live(kFrame);
            mCamera.Update();
        }
    }
    float GetDistance() const { return BFVector3::Distance(mCamera.GetPosition(), mHuman->GetViewPoint()); }

    const TestHuman mHuman{{2.5f, 9.5f, 0.1f}, 1};
    OzeDisplayMgr& mDisplay = *OzeDisplayMgr::Create();
    SimCamera mCamera{0};
};

TEST_F(SimCameraTest, LooksFromTheEyesOfItsHuman)
{
    EXPECT_EQ(mCamera.GetHuman(), &*mHuman);
    EXPECT_NEAR(mDisplay.GetCameraPosition().z, kEyeHeight, 1e-3f);
    EXPECT_NEAR(mDisplay.GetCamera().mLookDirection.y, std::sin(1.0f), 1e-3f);
    EXPECT_EQ(mDisplay.GetCamera().mRoom, mHuman->GetRoom()->mRoom);

    mHuman.Press(kMsgToggleStance, true);
    Live(0.016f);
    EXPECT_NEAR(mDisplay.GetCameraPosition().z, kCrouchedHeight * kHumanScale, 0.02f);
}

TEST_F(SimCameraTest, ShoulderViewMovesCloserAtAWall)
{
    constexpr float kBehind = 2.75f;
    mCamera.SetViewMode(SimCamera::kShoulder);
    mHuman->PlaceAt({8, 6, 0.1f});
    Live(0.016f);
    EXPECT_NEAR(GetDistance(), kBehind, 1e-2f);
    mHuman->PlaceAt({0.5f, 6, 0.1f});
    mHuman.Press(kMsgSetAim, BFVector3(1, 0, 0));
    Live(0.016f);
    EXPECT_LT(GetDistance(), 1);
}

TEST_F(SimCameraTest, RocksWithTheBoat)
{
    constexpr float kRoll = 0.1f, kLift = 0.2f;
    const float eye = mCamera.GetPosition().z;
    mDisplay.SetBoatMotion({true, kRoll, kBFPi / 2, 1, kLift});
    float lean = 0, lift = 0;
    for (int i = 0; i < 60; ++i) {
        Live(0.016f);
        lean = std::max(lean, mDisplay.GetCamera().mUp.y);
        lift = std::max(lift, mCamera.GetPosition().z - eye);
    }
    EXPECT_NEAR(lean, kRoll, 0.01f);
    EXPECT_NEAR(lift, kLift, 0.01f);
    mCamera.SetViewMode(SimCamera::kFly);
    Live(0.2f);
    EXPECT_EQ(mDisplay.GetCamera().mUp, OzeGameConstants::kUp);
}

TEST_F(SimCameraTest, DeathViewAtAWallIsClearAndSteady)
{
    for (const float fromWall : {0.6f, 1.2f}) {
        SCOPED_TRACE(fromWall);
        mHuman->PlaceAt({fromWall, 6, 0.1f});
        mCamera.StartDeathView(1, {-4, 5, 2.6f}); // the killer is behind the wall
        Live(6);
        for (int i = 0; i < 60; ++i) {
            const BFVector3 place = mCamera.GetPosition(), look = mCamera.GetLookDirection();
            Live(0.016f);
            ASSERT_LT(BFVector3::Distance(mCamera.GetPosition(), place), 0.05f);
            ASSERT_GT(mCamera.GetLookDirection().Dot(look), 0.99f);
        }
        EXPECT_FALSE(BFSimScene::Get()->IsSegmentBlocked(mCamera.GetPosition(), mHuman->GetBoundsCentre()));
    }
}

TEST_F(SimCameraTest, DeathViewAvoidsLamps)
{
    constexpr float kLeast = 0.3f;
    const BFVector3 lamp = {13.55f, 9, 3}; // over the hall's door
    mHuman->PlaceAt({13.5f, 9, 0.1f});
    mCamera.StartDeathView(1, {15.5f, 9, 4});
    Live(3);
    EXPECT_GT(PointSegmentDistance({mCamera.GetPosition(), mHuman->GetBoundsCentre()}, lamp), kLeast);
}

TEST_F(SimCameraTest, ChaseViewShowsTheFaceAndStaysInPlace)
{
    mCamera.SetViewMode(SimCamera::kChase);
    mHuman->PlaceAt({8, 6, 0.1f});
    Live(1.1f);
    const BFVector3 place = mCamera.GetPosition();
    EXPECT_GT(GetDistance(), 1);
    EXPECT_LT(GetDistance(), 8.1f);
    EXPECT_GT((place - mHuman->GetViewPoint()).Dot(mHuman->GetViewDirection()), 0) << "must see the face";
    EXPECT_GT(mCamera.GetLookDirection().Dot((mHuman->GetViewPoint() - place).GetNormalized()), 0.99f);
    Live(0.5f);
    EXPECT_EQ(mCamera.GetPosition(), place) << "the human has not moved";
}

TEST_F(SimCameraTest, SwingsOutAndBack)
{
    PostToLocalSlot(kMsgThirdPersonTransition, mHuman->GetObjectID(), true, 0.5f, 2.0f, 2.5f);
    Live(0.25f);
    const float half = GetDistance();
    Live(0.5f);
    EXPECT_GT(GetDistance(), half);
    EXPECT_EQ(mCamera.GetMode(), SimCamera::kSwingOut);
    PostToLocalSlot(kMsgThirdPersonTransition, mHuman->GetObjectID(), false, 0.5f);
    Live(0.25f);
    EXPECT_GT(GetDistance(), 0.1f);
    Live(0.2f);
    EXPECT_GT(mCamera.GetLookDirection().Dot(mHuman->GetViewDirection()), 0.99f) << "must match the eyes";
    Live(0.3f);
    EXPECT_LT(GetDistance(), 0.01f);

    PostToLocalSlot(kMsgThirdPersonTransition, mHuman->GetObjectID(), true, 0.0f, 2.0f, 2.5f);
    Live(0.016f);
    EXPECT_GT(GetDistance(), half) << "a length of 0 needs no transition";
}

TEST_F(SimCameraTest, CaptiveBeingFreedIsVisible)
{
    constexpr float kApart = 0.25f, kFromMiddle = 0.35f; // radians
    for (const float fromWall : {0.4f, 4.0f}) {
        SCOPED_TRACE(fromWall);
        mCamera.ResetToFirstPerson();
        mHuman->PlaceAt({fromWall, 6, 0.1f});
        const BFVector3 ahead = mHuman->GetPosition() + mHuman->mState.mLife.mFacing;
        const SimHuman& captive = *MakeHuman(ahead, 0, BFGameObject::kNoSlot);
        mHuman->mUse.mObject = captive.GetObjectID();
        PostToLocalSlot(kMsgThirdPersonTransition, mHuman->GetObjectID(), true, 0.3f, 2.0f, 3.1f);
        Live(0.5f);
        const BFVector3 way = captive.GetViewPoint() - mCamera.GetPosition();
        EXPECT_GT(AngleBetweenDirections(way, mHuman->GetViewPoint() - mCamera.GetPosition()), kApart);
        EXPECT_LT(AngleBetweenDirections(way, mCamera.GetLookDirection()), kFromMiddle);
    }
}

TEST_F(SimCameraTest, ZoomStepsWrapAround)
{
    const auto press = [this](std::uint16_t id) {
        PostToLocalSlot(id, true);
        mCamera.SetViewMode(mCamera.GetMode());
        Live(2);
        return mDisplay.GetCameraZoom();
    };
    PostToLocalSlot(kMsgToggleOrbitCamera);
    std::vector<float> zooms;
    for (const std::uint16_t id : {kMsgCameraZoomIn, kMsgCameraZoomIn, kMsgCameraZoomIn, kMsgCameraZoomOut}) {
        zooms.push_back(press(id));
    }
    EXPECT_THAT(zooms, testing::ElementsAre(FloatNear(6, 0.1f), FloatNear(20, 0.5f), FloatNear(1, 0.01f),
                                            FloatNear(20, 0.5f)));
}

TEST_F(SimCameraTest, ScriptedZoomEndsWithTheScene)
{
    constexpr float kDegree = kBFPi / 180;
    const BFVector3 place = mCamera.GetPosition();
    PostToLocalSlot(kMsgToggleScriptedCamera);
    PostToLocalSlot(kMsgCameraZoom, 40.0f, 20.0f);
    Live(1);
    EXPECT_NEAR(mDisplay.GetCameraFOV(), 60 * kDegree, 0.01f);
    Live(1.2f);
    EXPECT_EQ(mDisplay.GetCameraFOV(), 40 * kDegree);
    PostToLocalSlot(kMsgToggleScriptedCamera);
    Live(0.016f);
    EXPECT_EQ(mCamera.GetPosition(), place);
    EXPECT_EQ(mDisplay.GetCameraFOV(), OzeGameConstants::kFieldOfView);
}

TEST_F(SimCameraTest, ViewChangesDuringASceneApplyAfterIt)
{
    const std::int32_t human = mHuman->GetObjectID();
    const auto swing = [human](bool isOut) {
        PostToLocalSlot(kMsgThirdPersonTransition, human, isOut, 0.3f, 2.0f, 2.5f);
    };
    const auto request = [](SimCamera::Mode view) {
        PostToLocalSlot(kMsgRequestCameraView, std::uint8_t(0), std::int32_t(view), 0.5f, BFVector3{5, 5, 2});
    };
    const struct {
        const char* name;
        std::function<void()> before, during;
        SimCamera::Mode after;
    } kCases[] = {
        {"nothing", [] {}, [] {}, SimCamera::kEyes},
        {"he stops working", [&] { swing(true); }, [&] { swing(false); }, SimCamera::kEyes},
        {"he goes on climbing", [&] { swing(true); }, [] {}, SimCamera::kSwingOut},
        {"he takes something", [] {}, [&] { request(SimCamera::kEyes); }, SimCamera::kEyes},
        {"he dies", [] {}, [&] { request(SimCamera::kDeathView); }, SimCamera::kDeathView},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        mCamera.ResetToFirstPerson();
        c.before();
        Live(0.1f);
        PostToLocalSlot(kMsgToggleScriptedCamera);
        TestListener keys({kMsgSetInputContext});
        c.during();
        Live(0.5f);
        EXPECT_EQ(mCamera.GetMode(), SimCamera::kScriptedView);
        EXPECT_TRUE(keys.Take().empty()) << "a scene keeps its own controls";
        PostToLocalSlot(kMsgToggleScriptedCamera);
        EXPECT_EQ(mCamera.GetMode(), c.after);
        EXPECT_EQ(keys.Take().size(), 1u);
    }
}

TEST_F(SimCameraTest, ScriptMovesTheCameraAlongAPath)
{
    constexpr float kHeights[] = {2, 3, 1};
    auto path = std::make_unique<CameraPathStep>();
    for (const float height : kHeights) {
        CameraPathPoint point;
        point.mPos = {5, 5, height};
        path->AppendPoint(point);
    }
    auto plan = std::make_unique<SetupFilePlanEntry>();
    plan->mScriptId = 7;
    plan->AppendStep(std::move(path));
    OzeDataMgr::Create()->GetActiveMission().mLists.AddObject(std::move(plan));

    PostToLocalSlot(kMsgToggleScriptedCamera);
    PostToLocalSlot(kMsgCameraPath, 7);
    Live(0.5f);
    EXPECT_NEAR(mCamera.GetPosition().z, 2.5f, 0.05f);
    Live(1);
    EXPECT_NEAR(mCamera.GetPosition().z, 2, 0.1f);
    Live(1);
    EXPECT_EQ(mCamera.GetPosition(), BFVector3(5, 5, 1));

    PostToLocalSlot(kMsgCameraPath, 7);
    PostToLocalSlot(kMsgCameraFollowObject, mHuman->GetObjectID(), BFVector3{0, 0, 1});
    Live(0.5f);
    PostToLocalSlot(kMsgToggleScriptedCamera); // the scene is skipped
    PostToLocalSlot(kMsgToggleScriptedCamera);
    PostToLocalSlot(kMsgCameraLookAt, BFVector3{9, 9, 1});
    const BFVector3 place = mCamera.GetPosition();
    Live(0.5f);
    EXPECT_EQ(mCamera.GetPosition(), place) << "the next scene must not continue the old moves";
}

TEST_F(SimCameraTest, ClippingPlanesAreRestoredAfterTheFrame)
{
    constexpr float kUsual = 100, kOwn = 5;
    mDisplay.SetFarPlane(kUsual);
    mCamera.SetViewMode(SimCamera::kScriptedView);
    mCamera.SetView({.mPosition = {5, 5, 2}, .mNear = 1, .mFar = kOwn});
    mCamera.Update();
    EXPECT_EQ(mDisplay.GetFarPlane(), kOwn);
    mCamera.EndFrame();
    EXPECT_EQ(mDisplay.GetFarPlane(), kUsual);
}

TEST_F(SimCameraTest, KnowsItsRoomWhenShakenThroughADoorway)
{
    constexpr float kDoorway = 6; // the hall is beyond, the store before
    mHuman->PlaceAt({18, kDoorway - 0.03f, 0.1f});
    mHuman.Press(kMsgSetAim, BFVector3(1, 0, 0));
    mCamera.StartShake(0.1f, 1, 0.1f);
    int crossings = 0;
    for (int i = 0; i < 60; ++i) {
        Live(0.016f);
        const bool isInHall = mCamera.GetPosition().y > kDoorway;
        crossings += isInHall;
        EXPECT_EQ(mDisplay.GetCamera().mRoom->GetName(), isInHall ? "hall" : "store") << i;
    }
    EXPECT_GT(crossings, 0);
}

TEST_F(SimCameraTest, NearbyExplosionShakesTheCamera)
{
    const auto measure = [this](float distance) {
        const BFVector3 eye = mHuman->GetViewPoint();
        PostToLocalSlot(kMsgExplosionEffect, eye + BFVector3(distance, 0, 0));
        float most = 0;
        for (int i = 0; i < 30; ++i) {
            Live(0.016f);
            most = std::max(most, GetDistance());
        }
        return most;
    };
    EXPECT_LT(measure(30), 1e-3f);
    EXPECT_GT(measure(2), 0.01f);
}

} // namespace
