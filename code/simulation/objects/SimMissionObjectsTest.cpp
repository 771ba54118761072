#include "code/simulation/UsePhase.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "code/simulation/objects/TestThings.h"

namespace {

class SimMissionObjectsTest : public testing::Test {
protected:
    template <class Thing>
    static Thing* Place(SimManipulatableObject::Kind kind, const char* model, const BFVector3& place,
                        const BFQuaternion& turn = {})
    {
        const std::int32_t id = BFGameObjectMgr::Instance()->AllocateObjectIndex();
        const BFRef<BFGameMessage> setup = BFGameMessage::Create(
            kMsgMissionObjectSetup, "thing", std::int32_t(kind), model, place, turn, 1.0f, 0u, 0.5f, place);
        PostToLocalSlot(kMsgCreateGameObject, Thing::kClassID, id, std::int8_t(0), BFGameObject::kNoSlot,
                        setup);
        return dynamic_cast<Thing*>(OzeSimulationMgr::Get()->GetSimObjectFromID(id));
    }

    TestThings mThings;
};

TEST_F(SimMissionObjectsTest, CameraRaisesTheAlarmWhenItSeesAnIntruder)
{
    BFQuaternion west;
    west.SetFromAxisAngle({0, 0, 1}, kBFPi);
    auto* const camera =
        Place<SimSecurityCamera>(SimManipulatableObject::kCamera, "security_camera.pob", {13, 9, 2.8f}, west);
    ASSERT_TRUE(camera);
    EXPECT_TRUE(camera->IsUsable());
    mThings.Live(1);
    EXPECT_EQ(camera->GetCameraState(), SimSecurityCamera::kSweeping);
    SimHuman* const human = MakeHuman({9, 7.5f, 0}, 0, BFGameObject::kNoSlot);
    human->mRole.mActorState = std::uint32_t(ActorSide::Hostage);
    mThings.Live(2);
    EXPECT_EQ(camera->GetCameraState(), SimSecurityCamera::kSweeping) << "a hostage is no intruder";
    human->mRole.mActorState = std::uint32_t(ActorSide::Corvale);
    mThings.Live(2);
    EXPECT_EQ(camera->GetCameraState(), SimSecurityCamera::kSuspicious);
    human->PlaceAt({13, 3, 0});
    mThings.Live(1);
    EXPECT_EQ(camera->GetCameraState(), SimSecurityCamera::kSweeping);
    human->PlaceAt({9, 7.5f, 0});
    mThings.Live(8);
    EXPECT_EQ(camera->GetCameraState(), SimSecurityCamera::kAlarmed);
    EXPECT_FALSE(camera->IsUsable());
}

TEST_F(SimMissionObjectsTest, CameraInAMatchIgnoresMercenaries)
{
    BFQuaternion west;
    west.SetFromAxisAngle({0, 0, 1}, kBFPi);
    const auto* const camera =
        Place<SimSecurityCamera>(SimManipulatableObject::kCamera, "security_camera.pob", {13, 9, 2.8f}, west);
    ASSERT_TRUE(camera);
    MakeHuman({9, 7.5f, 0}, 0, 0);
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.SetState(OzeStateMgr::MakeState(OzeStateMgr::kTypePlaying, OzeStateMgr::kHost));
    state.GetGameInfo().mGameType = OzeGameInfo::kTeamAdversarial;
    for (const auto& [team, seen] : {std::pair(OzeGameInfo::kMercenaries, SimSecurityCamera::kSweeping),
                                     std::pair(OzeGameInfo::kCorvale, SimSecurityCamera::kSuspicious)}) {
        state.GetGameInfo().SetSlotTeam(team, 0);
        mThings.Live(3);
        EXPECT_EQ(camera->GetCameraState(), seen);
    }
}

TEST_F(SimMissionObjectsTest, MotionSensorShowsNearbyCameras)
{
    ASSERT_TRUE(
        Place<SimSecurityCamera>(SimManipulatableObject::kCamera, "security_camera.pob", {13, 9, 2.8f}));
    SimHuman* const player = MakeHuman({9, 3, 0}, 0, BFGameObject::kNoSlot);
    OzeStateMgr::Get()->GetPlayer(0).mObjectID = player->GetObjectID();
    TestListener listener({kMsgSensorCamera});
    mThings.Live(0.1f);
    EXPECT_TRUE(listener.Take().empty());
    player->mVision.mMode = HumanVision::kSpecial;
    mThings.Live(0.1f);
    EXPECT_FALSE(listener.Take().empty());
    std::swap(OzeStateMgr::Get()->GetPlayer(0).mObjectID, OzeStateMgr::Get()->GetPlayer(1).mObjectID);
    mThings.Live(0.1f);
    EXPECT_FALSE(listener.Take().empty()) << "the second player's sensor must show it, too";
}

TEST_F(SimMissionObjectsTest, ReleasedArrowKeyShowsAnotherCamera)
{
    const std::array cameras = {
        Place<SimSecurityCamera>(SimManipulatableObject::kCamera, "security_camera.pob", {13, 9, 2.8f}),
        Place<SimSecurityCamera>(SimManipulatableObject::kCamera, "security_camera.pob", {13, 3, 2.8f})};
    SimHuman& player = *MakeHuman({9, 3, 0}, 0, 0);
    player.mVision.mMode = HumanVision::kCamera;
    player.mVision.mCamera = cameras[0]->GetObjectID();
    for (const auto& [key, camera] :
         {std::pair(kMsgNextSecurityCamera, cameras[1]), std::pair(kMsgPreviousSecurityCamera, cameras[0])}) {
        PostToLocalSlot(key, player.GetObjectID(), false);
        EXPECT_EQ(player.mVision.mCamera, camera->GetObjectID());
    }
}

TEST_F(SimMissionObjectsTest, CameraSweepsAgainAfterBeingSwitchedOffTwice)
{
    auto* const camera =
        Place<SimSecurityCamera>(SimManipulatableObject::kCamera, "security_camera.pob", {13, 9, 2.8f});
    ASSERT_TRUE(camera);
    mThings.Live(1);
    for (const auto state :
         {SimSecurityCamera::kOff, SimSecurityCamera::kOff, SimSecurityCamera::kSweeping}) {
        PostToLocalSlot(kMsgSetSecurityCameraState, camera->GetObjectID(), std::uint8_t(state));
    }
    const BFVector3 before = camera->GetViewDirection();
    mThings.Live(0.1f);
    const BFVector3 next = camera->GetViewDirection();
    EXPECT_GT(next.Dot(before), 0.99f) << "must continue from where it stopped";
    mThings.Live(0.5f);
    EXPECT_LT(camera->GetViewDirection().Dot(next), 0.9999f);
}

TEST_F(SimMissionObjectsTest, MercenariesCanOnlySwitchCamerasOn)
{
    const auto* const camera =
        Place<SimSecurityCamera>(SimManipulatableObject::kCamera, "security_camera.pob", {13, 9, 2.8f});
    ASSERT_TRUE(camera);
    const SimHuman& player = *MakeHuman({9, 3, 0}, 0, 0);
    using S = OzeStateMgr;
    using Info = OzeGameInfo;
    using Camera = SimSecurityCamera;
    const struct {
        const char* name;
        OzeStateMgr::GameMode mode;
        int game;
        Info::TeamId team;
        Camera::State camera;
        bool mayUse;
    } kCases[] = {
        {"it is on", S::kHost, Info::kTeamAdversarial, Info::kMercenaries, Camera::kSweeping, false},
        {"it is off", S::kHost, Info::kTeamAdversarial, Info::kMercenaries, Camera::kOff, true},
        {"a Corvale", S::kHost, Info::kTeamAdversarial, Info::kCorvale, Camera::kSweeping, true},
        {"each for himself", S::kHost, Info::kFreeForAll, Info::kMercenaries, Camera::kSweeping, true},
        {"alone, after a match", S::kAlone, Info::kTeamAdversarial, Info::kMercenaries, Camera::kSweeping,
         true},
    };
    OzeStateMgr& state = *OzeStateMgr::Get();
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        state.SetState(S::MakeState(S::kTypePlaying, c.mode));
        state.GetGameInfo().mGameType = c.game;
        state.GetGameInfo().SetSlotTeam(c.team, 0);
        PostToLocalSlot(kMsgSetSecurityCameraState, camera->GetObjectID(), std::uint8_t(c.camera));
        EXPECT_EQ(SimQueries::MayManipulate(player, *camera), c.mayUse);
    }
}

TEST_F(SimMissionObjectsTest, CameraBreaksWhenShot)
{
    auto* const camera =
        Place<SimSecurityCamera>(SimManipulatableObject::kCamera, "security_camera.pob", {13, 9, 2.8f});
    ASSERT_TRUE(camera);
    const std::int32_t id = camera->GetObjectID();
    SimHuman& player = *MakeHuman({9, 3, 0}, 0, 0);
    OzeStateMgr::Get()->GetPlayer(0).mObjectID = player.GetObjectID();
    player.mVision.mMode = HumanVision::kCamera;
    player.mVision.mCamera = id;
    camera->ApplyMinorHit(camera->GetBoundsCentre(), {1, 0, 0}, 1); // bullets do more harm
    EXPECT_EQ(player.mVision.mMode, HumanVision::kNone) << "must no longer look through it";
    mThings.Live(0.1f);
    EXPECT_FALSE(OzeSimulationMgr::Get()->GetSimObjectFromID(id));
}

TEST_F(SimMissionObjectsTest, SwitchingOffACameraOnlyAffectsPlayersLookingThroughIt)
{
    const auto* const camera =
        Place<SimSecurityCamera>(SimManipulatableObject::kCamera, "security_camera.pob", {13, 9, 2.8f});
    ASSERT_TRUE(camera);
    SimHuman& player = *MakeHuman({9, 3, 0}, 0, 0);
    OzeStateMgr::Get()->GetPlayer(0).mObjectID = player.GetObjectID();
    player.mVision.mCamera = camera->GetObjectID(); // as if the player had pressed the key while aiming
    PostToLocalSlot(kMsgSetSecurityCameraState, camera->GetObjectID(), std::uint8_t(SimSecurityCamera::kOff));
    EXPECT_EQ(player.mVision.mMode, HumanVision::kNone);
}

TEST_F(SimMissionObjectsTest, PickedUpObjectIsRemoved)
{
    auto* const object =
        Place<SimManipulatableObject>(SimManipulatableObject::kPickedUp, "plank.pob", {5, 9, 0.1f});
    ASSERT_TRUE(object);
    EXPECT_TRUE(object->IsUsable());
    EXPECT_FLOAT_EQ(object->GetUseTime(), 1.6f);
    EXPECT_EQ(TestThings::FindHit({5, 9, 1}, {5, 9, 0}), object);
    const std::int32_t id = object->GetObjectID();
    PostToLocalSlot(kMsgManipulateObject, id, -1, std::uint8_t(kUseStarted));
    EXPECT_TRUE(object->IsUsable());
    PostToLocalSlot(kMsgManipulateObject, id, -1, std::uint8_t(kUseCompleted));
    mThings.Live(0.1f);
    EXPECT_FALSE(OzeSimulationMgr::Get()->GetSimObjectFromID(id));
    EXPECT_FALSE(TestThings::FindHit({5, 9, 1}, {5, 9, 0.05f}));
}

TEST_F(SimMissionObjectsTest, GasBottleBurnsBeforeItExplodes)
{
    const BFRef<SimManipulatableObject> bottle =
        Place<SimManipulatableObject>(SimManipulatableObject::kBurning, "gas_bottle.pob", {5, 9, 0});
    ASSERT_TRUE(bottle);
    bottle->ApplyMinorHit({5, 9, 0.5f}, {1, 0, 0}, 1);
    mThings.Live(0.3f);
    EXPECT_FALSE(bottle->IsDead());
    mThings.Live(0.4f);
    EXPECT_TRUE(bottle->IsDead());
}

TEST_F(SimMissionObjectsTest, FlagIsCarriedDroppedAndReturned)
{
    const BFVector3 place = {5, 9, 0};
    auto* const flag = Place<SimCTFObject>(SimManipulatableObject::kCaptured, "ctf_pole.pob", place);
    ASSERT_TRUE(flag);
    const auto stops = [flag](const BFVector3& at) { // blocks people and shots
        return TestThings::FindHit(at + BFVector3{0, 1, 1}, at + BFVector3{0, -1, 1}) == flag;
    };
    SimHuman* const human = MakeHuman({8, 9, 0}, 0, BFGameObject::kNoSlot);
    mThings.Live(0.2f);
    EXPECT_EQ(flag->GetCarrier(), -1);
    EXPECT_TRUE(stops(place));
    human->PlaceAt(place);
    mThings.Live(0.2f);
    EXPECT_EQ(flag->GetCarrier(), human->GetObjectID());
    human->PlaceAt({3, 10.5f, 0});
    mThings.Live(0.2f);
    EXPECT_LT(BFVector3::Distance(flag->GetPosition(), human->GetPosition()), 2.5f) << "must be carried";
    EXPECT_FALSE(stops(place) || stops(flag->GetPosition()));
    flag->DropByCarrier(human->GetObjectID());
    EXPECT_EQ(flag->GetCarrier(), -1);
    human->PlaceAt({2, 5, 0});
    mThings.Live(1);
    EXPECT_TRUE(stops(flag->GetPosition()));
    mThings.Live(OzeGameConstants::kCaptureReturnTime);
    EXPECT_LT(BFVector3::Distance(flag->GetPosition(), place), 0.1f) << "must return automatically";
    EXPECT_TRUE(stops(place));
    human->PlaceAt(place);
    mThings.Live(0.2f);
    EXPECT_EQ(flag->GetCarrier(), human->GetObjectID());
    PostToLocalSlot(kMsgLeaveWorld, flag->GetObjectID());
    EXPECT_EQ(flag->GetCarrier(), -1) << "must be free once it has scored";
}

} // namespace
