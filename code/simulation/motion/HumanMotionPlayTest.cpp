#include "code/simulation/UsePhase.h"
#include "code/simulation/human/Gesture.h"
#include "code/simulation/human/HumanClimb.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/human/SimHumanStateUpdate.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/HumanMotionEvents.h"
#include "code/simulation/motion/MotionStateHandler.h"
#include "code/simulation/objects/SimCTFObject.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/TestThings.h"
#include "common/code/animation/BFCharacterDataMgr.h"
#include "common/code/core/BFBinaryPayloadObject.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/ui/OzeUIDataMgr.h"

#include <sstream>

namespace {

using enum HumanMotionSlot;

// A soldier with models, motions and weapons.
class HumanMotionPlay : public testing::Test {
protected:
    HumanMotionPlay()
    {
        for (const char* const folder : {"data/character", "data/motion"}) {
            std::filesystem::remove_all(folder);
            std::filesystem::create_directory_symlink(GetProgramFolder() + folder, folder);
        }
        SampleFolder::Scan();
        OzeUIDataMgr::Create()->SetMotionEvents(GetHumanMotionEvents());
        OzeUIDataMgr::Get()->Initialize();
        OzeDisplayMgr::Create(); // otherwise guns have no models
        mHuman = MakeSoldier({2.5f, 6, 0.1f});
        mThings.Live(1);
    }
    ~HumanMotionPlay() override
    {
        OzeSimulationMgr::Get()->Notify(1); // people are destroyed before their motions
        OzeUIDataMgr::Destroy();
        BFCharacterDataMgr::ClearCharacters();
        BFCharacterDataMgr::ClearSkeletons();
        OzeDisplayMgr::Destroy();
    }

    static SimHuman* MakeSoldier(const BFVector3& place, std::uint8_t slot = 0)
    {
        ActorData look;
        look.mBodyModel = "soldier.chr";
        look.mHeadModel = "head.chr";
        SimHuman* const human = MakeHuman(place, 0, slot, look);
        OzeSimulationMgr::Get()->CreateInventoryForHuman(human->GetObjectID(), "r_tavrek_default.wsf");
        return human;
    }
    void TakeFlag() const
    {
        const std::int32_t id = BFGameObjectMgr::Instance()->AllocateObjectIndex();
        const BFRef<BFGameMessage> setup = BFGameMessage::Create(
            kMsgMissionObjectSetup, "flag", std::int32_t(SimManipulatableObject::kCaptured), "ctf_pole.pob",
            BFVector3{9, 9, 0}, BFQuaternion(), 0.0f, 0u, 0.0f, BFVector3());
        PostToLocalSlot(kMsgCreateGameObject, SimCTFObject::kClassID, id, std::int8_t(0),
                        BFGameObject::kNoSlot, setup);
        PostToLocalSlot(kMsgManipulateObject, id, mHuman->GetObjectID(), std::uint8_t(kUseStarted));
    }
    Firearm& GetGun() const { return *mHuman->mInventory.GetSelectedWeapon(); }
    static BFVector3 GetHipsFacing(const SimHuman& human)
    {
        const BonePlace& hips = *human.mMixer->GetBonePlace(std::size_t(HumanBone::Pelvis));
        return human.GetOrientation().Rotate(hips.rotation.Rotate(OzeGameConstants::kForward));
    }

    TestThings mThings;
    SimHuman* mHuman;
};

TEST_F(HumanMotionPlay, ReloadFillsTheMagazineWhenItsMotionEnds)
{
    ASSERT_TRUE(mHuman->mMixer && mHuman->mMixer->HasMotions());
    GetGun().SetState(5, 90, 0, 0);
    mHuman->Request(kMsgRequestReload);
    mThings.Live(0.3f);
    PostToLocalSlot(kMsgSetWeaponRaised, mHuman->GetObjectID(), true); // the AI has seen an enemy
    mThings.Live(0.1f);
    EXPECT_TRUE(mHuman->mMixer->IsControllerActive(kReload));
    EXPECT_EQ(GetGun().GetMagazine(), 5);

    std::stringstream saved; // a loaded copy goes on with the reload
    mHuman->WriteBin(saved);
    SimHuman& copy = *MakeSoldier({4.5f, 6, 0.1f});
    copy.ReadBin(saved);
    ASSERT_TRUE(saved);
    EXPECT_EQ(saved.peek(), std::stringstream::traits_type::eof());
    EXPECT_EQ(copy.mMixer->GetMotionId(kReload), mHuman->mMixer->GetMotionId(kReload));

    mThings.Live(4);
    EXPECT_FALSE(mHuman->mMixer->IsControllerActive(kReload));
    EXPECT_GT(GetGun().GetMagazine(), 5);
}

TEST_F(HumanMotionPlay, EmptyWeaponIsReloadedOnceTheHandsAreFree)
{
    const auto press = [this](std::uint16_t id, const auto&... values) {
        PostToLocalSlot(id, mHuman->GetObjectID(), values...);
    };
    press(kMsgSelectItem, std::uint8_t(2));
    GetGun().SetState(1, 90, 0, 0);
    press(kMsgFireWeapon, true);
    press(kMsgUseItem, true); // reaches for a grenade
    press(kMsgFireWeapon, false);
    mThings.Live(1);
    EXPECT_EQ(GetGun().GetMagazine(), 0);
    press(kMsgUseItem, false);
    mThings.Live(6);
    EXPECT_GT(GetGun().GetMagazine(), 0);
}

TEST_F(HumanMotionPlay, ClickFiresAWholeBurst)
{
    for (const int rounds : {30, 2}) {
        GetGun().SetState(std::uint16_t(rounds), 0, RateOfFireSelector::kBurst, 0);
        PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), true);
        mThings.Live(0.05f);
        PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), false);
        mThings.Live(1);
        EXPECT_EQ(GetGun().GetMagazine(), std::max(rounds - 3, 0));
        EXPECT_FALSE(GetGun().IsInUse());
    }
}

TEST_F(HumanMotionPlay, TriggerPulledBetweenShotsFiresOnlyWhileItIsHeld)
{
    struct Case {
        std::uint8_t mode;
        float pause, held; // seconds between the two pulls, and length of the second
        int shots;
    };
    for (const Case& c : {Case{RateOfFireSelector::kSingleShot, 0.02f, 0.16f, 2},
                          {RateOfFireSelector::kSingleShot, 0.02f, 0.05f, 1},
                          {RateOfFireSelector::kBurst, 0.1f, 0.16f, 6},
                          {RateOfFireSelector::kBurst, 0.1f, 0.05f, 3},
                          {RateOfFireSelector::kFullAuto, 0.02f, 0.05f, 2}}) {
        SCOPED_TRACE(testing::Message() << int(c.mode) << " " << c.held);
        GetGun().SetState(30, 0, c.mode, 0);
        for (const float held : {0.05f, c.held}) {
            PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), true);
            mThings.Live(held);
            PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), false);
            mThings.Live(c.pause);
        }
        PostToLocalSlot(kMsgSwitchFireMode, mHuman->GetObjectID(), true); // must not start automatic fire
        mThings.Live(1);
        EXPECT_EQ(GetGun().GetMagazine(), 30 - c.shots);
    }
}

TEST_F(HumanMotionPlay, TriggerPulledWhileTheHandsAreBusyFiresAfterwardsIfItIsStillHeld)
{
    TestListener shots{kMsgFireRequest};
    for (const std::uint16_t key : {kMsgReload, kMsgToggleWeapon}) {
        for (const bool isHeld : {true, false}) {
            SCOPED_TRACE(testing::Message() << (key == kMsgReload ? "reloads" : "changes weapons")
                                            << (isHeld ? ", holds the trigger" : ", releases the trigger"));
            GetGun().SetState(10, 90, RateOfFireSelector::kSingleShot, 0);
            PostToLocalSlot(key, mHuman->GetObjectID(), true);
            mThings.Live(0.3f);
            PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), true);
            mThings.Live(isHeld ? 4 : 0.1f);
            PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), false);
            mThings.Live(4);
            EXPECT_EQ(shots.Take().size(), isHeld ? 1u : 0u);
        }
    }
}

TEST_F(HumanMotionPlay, OtherMachinesHearOfAClickShorterThanAFrame)
{
    constexpr float kFrame = 0.017f;
    const std::uint32_t& events = mHuman->mState.mControls.mEvents;
    GetGun().SetState(10, 90, RateOfFireSelector::kFullAuto, 0);
    PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), true);
    PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), false);
    EXPECT_EQ(events, kEventFire);
    mThings.Live(kFrame);
    EXPECT_EQ(events, kEventStopFire);
    mThings.Live(1);
    EXPECT_EQ(GetGun().GetMagazine(), 9);
}

// Their shots may arrive a moment before the motion ends on this machine.
TEST_F(HumanMotionPlay, ShotsOfRemotePlayersEndTheirLastMotion)
{
    constexpr std::uint8_t kOtherMachine = 5;
    mHuman->SetOwnerSlot(kOtherMachine);
    GetGun().SetState(0, 90, RateOfFireSelector::kFullAuto, 0);
    int left = GetGun().GetConfiguration().mReload.mClipSize;
    for (const std::vector<HumanEvent>& motion :
         {std::vector{kEventReload}, {kEventItemFinished}, {kEventUseItem, kEventReleaseItem}}) {
        SCOPED_TRACE(motion.back());
        const auto post = [this](HumanEvent event) {
            PostToLocalSlot(kMsgActionEvent, mHuman->GetObjectID(), std::int32_t(event));
            mThings.Live(0.2f);
        };
        std::ranges::for_each(motion, post);
        EXPECT_TRUE(mHuman->IsDoing({kReload, kDraw, kUseItem}));
        PostToLocalSlot(kMsgShotNotice, mHuman->GetObjectID(), std::uint8_t(0), BFVector3{0, 0, 1}, 10.0f);
        post(kEventFire);
        EXPECT_TRUE(mHuman->IsDoing(kFire));
        EXPECT_EQ(GetGun().GetMagazine(), --left);
        post(kEventStopFire);
        mThings.Live(2);
    }
}

TEST_F(HumanMotionPlay, FlagCarrierUsesThePistolWhateverTheHandsWereDoing)
{
    constexpr std::uint8_t kPistol = 1;
    const auto press = [this](std::uint16_t key) { PostToLocalSlot(key, mHuman->GetObjectID(), true); };
    press(kMsgToggleWeapon);
    mThings.Live(3);
    press(kMsgToggleWeapon); // puts the pistol away
    TakeFlag();
    mThings.Live(4);
    EXPECT_EQ(mHuman->mInventory.mWeaponSlot, kPistol);
    press(kMsgToggleWeapon);
    mThings.Live(3);
    GetGun().SetState(1, 90, 0, 0);
    press(kMsgFireWeapon); // the last round, so a reload follows
    TakeFlag();
    mThings.Live(7);
    EXPECT_EQ(mHuman->mInventory.mWeaponSlot, kPistol);
}

TEST_F(HumanMotionPlay, RemotePlayersWhoHaveTakenTheFlagAreSeenThrowing)
{
    constexpr std::uint8_t kOtherMachine = 5;
    mHuman->SetOwnerSlot(kOtherMachine);
    TakeFlag();
    for (const HumanEvent event : {kEventUseItem, kEventReleaseItem}) {
        mThings.Live(0.2f);
        PostToLocalSlot(kMsgActionEvent, mHuman->GetObjectID(), std::int32_t(event));
    }
    mThings.Live(0.2f);
    EXPECT_TRUE(mHuman->IsDoing(kUseItem));
}

TEST_F(HumanMotionPlay, ReloadKeyMayOverlapWithTheTrigger)
{
    for (const bool isReleasedFirst : {true, false}) {
        GetGun().SetState(30, 90, RateOfFireSelector::kFullAuto, 0);
        PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), true);
        mThings.Live(0.1f);
        PostToLocalSlot(kMsgReload, mHuman->GetObjectID(), true);
        mThings.Live(0.1f);
        PostToLocalSlot(kMsgReload, mHuman->GetObjectID(), !isReleasedFirst);
        mThings.Live(0.1f);
        EXPECT_FALSE(mHuman->IsDoing(kReload));
        PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), false);
        mThings.Live(0.1f);
        EXPECT_EQ(mHuman->IsDoing(kReload), !isReleasedFirst);
    }
}

TEST_F(HumanMotionPlay, KeysTappedDuringAShotOrBurstActAfterIt)
{
    const auto press = [this](std::uint16_t key, bool isPressed) {
        PostToLocalSlot(key, mHuman->GetObjectID(), isPressed);
        mThings.Live(0.03f);
    };
    for (const std::uint16_t key : {kMsgSwitchFireMode, kMsgReload}) {
        for (const std::uint8_t mode : {RateOfFireSelector::kSingleShot, RateOfFireSelector::kBurst}) {
            const bool isBurst = mode == RateOfFireSelector::kBurst; // goes on after the trigger is released
            GetGun().SetState(30, 90, mode, 0);
            press(kMsgFireWeapon, true);
            if (isBurst) {
                press(kMsgFireWeapon, false);
            }
            press(key, true);
            press(key, false);
            if (!isBurst) {
                press(kMsgFireWeapon, false);
            }
            mThings.Live(0.3f);
            EXPECT_EQ(GetGun().GetMagazine(), isBurst ? 27 : 29);
            EXPECT_TRUE(key == kMsgReload ? mHuman->IsDoing(kReload) : GetGun().GetFireMode() != mode);
            mThings.Live(4); // until the reload has ended
        }
    }
}

TEST_F(HumanMotionPlay, UseKeyMayOverlapWithTheTrigger)
{
    TestListener uses{kMsgRequestAction};
    for (const std::uint8_t mode : {RateOfFireSelector::kBurst, RateOfFireSelector::kFullAuto}) {
        SCOPED_TRACE(int(mode));
        GetGun().SetState(30, 90, mode, 0);
        PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), true);
        mThings.Live(0.05f);
        PostToLocalSlot(kMsgPerformAction, mHuman->GetObjectID(), true);
        mThings.Live(0.05f);
        PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), false);
        mThings.Live(0.05f);
        EXPECT_EQ(uses.Take().size(), 1u);
        PostToLocalSlot(kMsgPerformAction, mHuman->GetObjectID(), false);
        mThings.Live(0.3f);
        uses.Take();
        EXPECT_EQ(GetGun().GetMagazine(), mode == RateOfFireSelector::kBurst ? 27 : 28);
    }
}

TEST_F(HumanMotionPlay, TakingAGrenadeEndsTheWaitForTheNextShot)
{
    PostToLocalSlot(kMsgSelectItem, mHuman->GetObjectID(), std::uint8_t(2));
    GetGun().SetState(30, 90, RateOfFireSelector::kFullAuto, 0);
    for (const bool isPressed : {true, false, true}) {
        PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), isPressed);
    }
    PostToLocalSlot(kMsgUseItem, mHuman->GetObjectID(), true);
    mThings.Live(0.5f);
    EXPECT_EQ(GetGun().GetMagazine(), 29);
}

TEST_F(HumanMotionPlay, AutomaticFirePausesDuringAThrow)
{
    PostToLocalSlot(kMsgSelectItem, mHuman->GetObjectID(), std::uint8_t(2));
    GetGun().SetState(30, 90, RateOfFireSelector::kFullAuto, 0);
    PostToLocalSlot(kMsgUseItem, mHuman->GetObjectID(), true);
    PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), true);
    mThings.Live(0.1f);
    PostToLocalSlot(kMsgUseItem, mHuman->GetObjectID(), false);
    const int rounds = GetGun().GetMagazine();
    mThings.Live(0.5f);
    EXPECT_TRUE(mHuman->IsDoing(kUseItem));
    EXPECT_EQ(GetGun().GetMagazine(), rounds);
    mThings.Live(1.5f);
    EXPECT_LT(GetGun().GetMagazine(), rounds) << "the trigger is still held";
}

TEST_F(HumanMotionPlay, NoGrenadeFliesBeforeTheArmHasSwung)
{
    PostToLocalSlot(kMsgSelectItem, mHuman->GetObjectID(), std::uint8_t(2));
    const Item& grenades = *mHuman->mInventory.GetCurrentItem();
    for (int left = grenades.GetUsesLeft(); left > 0; --left) { // the next press follows at once
        PostToLocalSlot(kMsgUseItem, mHuman->GetObjectID(), true);
        PostToLocalSlot(kMsgUseItem, mHuman->GetObjectID(), false);
        for (int i = 0; i < 200 && grenades.GetUsesLeft() == left; ++i) {
            mThings.Live(0.016f);
        }
        EXPECT_EQ(grenades.GetUsesLeft(), left - 1);
        EXPECT_TRUE(mHuman->IsDoing(kUseItem));
    }
}

TEST_F(HumanMotionPlay, OtherMachinesShowNoRefusedThrow)
{
    constexpr std::uint8_t kOtherMachine = 5;
    SimHuman& copy = *MakeSoldier({4.5f, 8, 0.1f}, BFGameObject::kNoSlot);
    copy.SetOwnerSlot(kOtherMachine);
    for (const SimHuman* const human : {mHuman, &copy}) {
        PostToLocalSlot(kMsgSelectItem, human->GetObjectID(), std::uint8_t(2));
    }
    const auto press = [&](std::uint16_t id, const auto&... values) {
        PostToLocalSlot(id, mHuman->GetObjectID(), values...);
        SimHumanStateUpdate update;
        update.Compute(mHuman->mState, copy.mState);
        update.SetObjectID(copy.GetObjectID());
        update.LeaveOutPlace();
        update.ApplyAsMessages();
        mThings.Live(0.5f);
    };
    const auto aimAt = [&](float distance) { // a wall ahead
        mHuman->PlaceAt({distance, 3, 0.1f});
        mHuman->SetBodyYaw(kBFPi);
        mHuman->SetAimYaw(kBFPi);
        press(kMsgUseItem, true);
    };
    aimAt(1);
    press(kMsgUseItem, false);
    EXPECT_FALSE(copy.IsDoing(kUseItem)) << "too close to the wall";
    aimAt(6);
    press(kMsgStopPlayerInput);
    EXPECT_FALSE(copy.IsDoing(kUseItem)) << "a menu has opened";
    aimAt(6);
    press(kMsgUseItem, false);
    EXPECT_TRUE(copy.IsDoing(kUseItem));
}

TEST_F(HumanMotionPlay, CanFireWhileRaisingOrLoweringTheWeapon)
{
    for (const char* const way : {"up", "down"}) {
        SCOPED_TRACE(way);
        const int rounds = GetGun().GetMagazine();
        PostToLocalSlot(kMsgToggleWeaponZoom, mHuman->GetObjectID(), true);
        PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), true);
        mThings.Live(0.1f);
        EXPECT_LT(GetGun().GetMagazine(), rounds);
        PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), false);
        mThings.Live(1);
    }
}

TEST_F(HumanMotionPlay, PersonHeldByAScriptStaysHeldAfterALoad)
{
    constexpr std::uint16_t kHolds = 237;
    PostToLocalSlot(kMsgPlayBodyMotion, mHuman->GetObjectID(), kHolds, true, false);
    std::stringstream saved;
    mHuman->WriteBin(saved);
    SimHuman& copy = *MakeSoldier({4.5f, 6, 0.1f});
    copy.ReadBin(saved);
    for (SimHuman* const human : {mHuman, &copy}) {
        const BFVector3 place = human->GetPosition();
        const Firearm& gun = *human->mInventory.GetSelectedWeapon();
        const int rounds = gun.GetMagazine();
        human->Request(kMsgRequestForward, true);
        human->Request(kMsgRequestFire, true);
        mThings.Live(0.5f);
        EXPECT_LT(BFVector3::Distance(human->GetPosition(), place), 0.05f);
        EXPECT_EQ(gun.GetMagazine(), rounds);
        EXPECT_FALSE(human->CanZoom());
    }
}

TEST_F(HumanMotionPlay, DiagonalMovementFollowsTheControls)
{
    HumanControls keys = mHuman->mState.mControls;
    keys.mForwardAxis = keys.mSideAxis = 0.75f;
    SimHumanStateUpdate wishes;
    ASSERT_TRUE(wishes.ComputeForAgent(keys, mHuman->mState));
    wishes.ApplyAsInput();
    mThings.Live(0.4f);
    const BFVector3 start = mHuman->GetPosition();
    mThings.Live(0.3f);
    const BFVector3 way = mHuman->GetPosition() - start;
    EXPECT_GT(way.x, 0.2f);
    EXPECT_NEAR(way.y / way.x, -1, 0.1f);
}

TEST_F(HumanMotionPlay, QuickDirectionTapsEndNearTheStart)
{
    const float start = mHuman->GetPosition().x;
    for (const std::uint16_t key :
         {kMsgRequestForward, kMsgRequestBackward, kMsgRequestForward, kMsgRequestBackward}) {
        mHuman->Request(key, true);
        mThings.Live(0.1f);
        mHuman->Request(key, false);
        mThings.Live(0.06f);
    }
    mThings.Live(0.5f);
    EXPECT_NEAR(mHuman->GetPosition().x, start, 0.3f);
}

TEST_F(HumanMotionPlay, LegsFollowSmoothlyWhenWalkingOutOfATurn)
{
    const auto getHips = [this] {
        return (mHuman->GetBonePoint(HumanBone::RightThigh) - mHuman->GetBonePoint(HumanBone::LeftThigh))
            .GetNormalized();
    };
    mHuman->SetAimYaw(0.9f); // the body stays behind
    mThings.Live(0.5f);
    mHuman->Request(kMsgRequestForward, true);
    BFVector3 last = getHips();
    const auto walk = [&](float turn) { // turns and walks for one frame
        mHuman->SetAimYaw(mHuman->mState.mControls.mAimYaw + turn);
        mThings.Live(0.02f);
        const BFVector3 before = std::exchange(last, getHips());
        EXPECT_LT(AngleBetween(before, last), 0.3f + turn);
    };
    for (int i = 0; i < 30; ++i) {
        walk(0);
    }
    for (int i = 0; i < 15; ++i) {
        walk(0.4f); // while turning quickly
    }
}

TEST_F(HumanMotionPlay, LoadedPersonIsInTheSameStep)
{
    HumanControls keys = mHuman->mState.mControls;
    keys.mForwardAxis = 0.5f;
    keys.mSideAxis = 0.06f;
    SimHumanStateUpdate wishes;
    ASSERT_TRUE(wishes.ComputeForAgent(keys, mHuman->mState));
    wishes.ApplyAsInput();
    mThings.Live(0.7f);
    std::stringstream saved;
    mHuman->WriteBin(saved);
    SimHuman& copy = *MakeSoldier({8, 8, 0.1f}, BFGameObject::kNoSlot);
    copy.ReadBin(saved);
    for (const auto bone : {HumanBone::LeftFoot, HumanBone::RightFoot}) {
        const auto getFoot = [bone](const SimHuman& human) {
            return human.mMixer->GetBonePlace(std::size_t(bone))->translation;
        };
        EXPECT_LT(BFVector3::Distance(getFoot(copy), getFoot(*mHuman)), 0.08f) << int(bone);
    }
}

TEST_F(HumanMotionPlay, FeetMoveSmoothlyWhenAnAgentStops)
{
    constexpr std::uint32_t kFrame = 4; // ms
    struct Way {
        const char* name;
        float ahead, aside, seconds;
    };
    const Way ways[] = {{"sets off", 0.5f, 0, 0.008f},        {"walks on aslant", 0.5f, 0.1f, 0.7f},
                        {"stops for a moment", 0, 0, 0.008f}, {"walks aside", 0.001f, 0.5f, 0.4f},
                        {"turns back", -0.5f, -0.001f, 0.3f}, {"stops and pushes the door", 0, 0, 1.5f}};
    mHuman->PlaceAt({12.5f, 9.2f, 0.1f});
    mThings.Live(0.5f);
    std::array last = {mHuman->GetBonePoint(HumanBone::LeftToe), mHuman->GetBonePoint(HumanBone::RightToe)};
    std::array<BFVector3, 2> step;
    for (const Way& way : ways) {
        HumanControls keys = mHuman->mState.mControls;
        keys.mForwardAxis = way.ahead;
        keys.mSideAxis = way.aside;
        SimHumanStateUpdate wishes;
        ASSERT_TRUE(wishes.ComputeForAgent(keys, mHuman->mState));
        wishes.ApplyAsInput();
        PostToLocalSlot(kMsgPerformAction, mHuman->GetObjectID(), &way == &std::end(ways)[-1]);
        float farthest = 0;
        for (float time = 0; time < way.seconds; time += float(kFrame) / 1000) {
            mThings.Live(float(kFrame) / 1000, kFrame);
            for (const std::size_t foot : {0, 1}) {
                const auto toe = foot == 0 ? HumanBone::LeftToe : HumanBone::RightToe;
                const BFVector3 place = mHuman->GetBonePoint(toe), before = step[foot];
                step[foot] = place - std::exchange(last[foot], place);
                farthest = std::max(farthest, BFVector3::Distance(step[foot], before));
            }
        }
        EXPECT_LT(farthest, 0.06f) << way.name;
    }
    EXPECT_TRUE(TestThings::Find<SimDoor>("yard_d_1<door>")->HasFlag(SimDoor::kOpen));
}

TEST_F(HumanMotionPlay, MissingModelOfASavedPersonIsReplaced)
{
    std::stringstream saved;
    mHuman->WriteBin(saved);
    std::string bytes = saved.str();
    bytes.replace(bytes.find("soldier.chr"), 7, "modders");
    constexpr std::uint32_t kIndex = 60;
    PostToLocalSlot(kMsgLoadGameObject, kIndex, SimHuman::kClassID,
                    BFBinaryPayloadObject::Create(std::string_view(bytes)));
    const SimHuman* const copy = SimQueries::GetSimHumanFromID(kIndex);
    ASSERT_TRUE(copy);
    EXPECT_TRUE(copy->mMixer->HasMotions());
}

TEST_F(HumanMotionPlay, ReloadingInterruptsTheZoom)
{
    const auto isZoomed = [this](float seconds) {
        mThings.Live(seconds);
        return mHuman->mState.mLife.mFieldOfView < OzeGameConstants::kFieldOfView - 0.1f;
    };
    GetGun().SetState(5, 90, 0, 0);
    PostToLocalSlot(kMsgToggleWeaponZoom, mHuman->GetObjectID(), true);
    EXPECT_TRUE(isZoomed(1));
    mHuman->Request(kMsgRequestReload);
    EXPECT_FALSE(isZoomed(0.6f));
    EXPECT_TRUE(mHuman->mMixer->IsControllerActive(kReload));
    EXPECT_TRUE(isZoomed(4));
}

TEST_F(HumanMotionPlay, HandsMoveSmoothlyWhileSwitchingWeapons)
{
    constexpr float kFrame = 0.02f, kFarthest = 0.15f; // distance that a hand may move per frame
    const auto getHand = [this](HumanBone hand) {
        return mHuman->mMixer->GetBonePlace(std::size_t(hand))->translation;
    };
    for (const char* const name : {"rifle", "pistol"}) {
        SCOPED_TRACE(name);
        const Firearm* const gun = &GetGun();
        mHuman->Request(kMsgRequestFire, true); // the hands first have to let go of the trigger
        mThings.Live(0.1f);
        mHuman->Request(kMsgRequestFire, false);
        mHuman->Request(kMsgRequestSwitchWeapon);
        mThings.Live(0.1f);
        EXPECT_EQ(&GetGun(), gun);
        EXPECT_TRUE(mHuman->mMixer->IsControllerActive(kHolster));
        float farthest = 0;
        for (int i = 0; i < 100; ++i) {
            const BFVector3 right = getHand(HumanBone::RightHand), left = getHand(HumanBone::LeftHand);
            mThings.Live(kFrame);
            farthest = std::max({farthest, BFVector3::Distance(right, getHand(HumanBone::RightHand)),
                                 BFVector3::Distance(left, getHand(HumanBone::LeftHand))});
        }
        EXPECT_LT(farthest, kFarthest);
        EXPECT_NE(&GetGun(), gun);
        EXPECT_FALSE(mHuman->mMixer->IsControllerActive(kDraw));
    }
}

TEST_F(HumanMotionPlay, AimedWeaponIsHolsteredBeforeTheSwitch)
{
    PostToLocalSlot(kMsgToggleWeaponZoom, mHuman->GetObjectID(), true);
    mThings.Live(1);
    const Firearm* const gun = &GetGun();
    PostToLocalSlot(kMsgToggleWeapon, mHuman->GetObjectID(), true);
    mThings.Live(0.3f);
    EXPECT_EQ(&GetGun(), gun);
    mThings.Live(0.5f);
    EXPECT_NE(&GetGun(), gun);
}

TEST_F(HumanMotionPlay, GuardsAreAnimatedWhenFiringFromCover)
{
    SimHuman& guard = *MakeSoldier({5, 6, 0.1f}, BFGameObject::kNoSlot);
    guard.mRole.mMotionClass = std::uint32_t(MotionFacts::Kind::Terrorist);
    for (const bool isLeaning : {true, false}) { // otherwise firing over the cover
        SCOPED_TRACE(isLeaning);
        guard.Request(kMsgRequestPeekLeft, isLeaning);
        if (!isLeaning) {
            guard.Tell(kMsgSetAlertness, std::uint32_t(Alertness::kUnderFire));
            guard.Tell(kMsgSetStance, std::uint32_t(kCrouched));
        }
        mThings.Live(1);
        guard.Request(kMsgRequestFire, true);
        mThings.Live(0.4f);
        EXPECT_TRUE(guard.mMixer->GetManager().GetPlayingState(kBodyLayer, guard.mMixer->GetMotionId(kFire)));
        guard.Request(kMsgRequestFire, false);
        mThings.Live(2);
    }
}

TEST_F(HumanMotionPlay, WeaponReturnsAfterWorkWithBothHands)
{
    const auto press = [this](std::uint16_t id, const auto&... values) {
        PostToLocalSlot(id, mHuman->GetObjectID(), values...);
    };
    const SimDoor& door = *TestThings::Find<SimDoor>("yard_d_1<door>");
    mHuman->PlaceAt({12.9f, 9, 0.1f});
    mThings.Live(0.2f);
    PostToLocalSlot(kMsgDoorFused, door.GetObjectID());
    press(kMsgPerformAction, true);
    press(kMsgMoveBackward, true);
    press(kMsgLookYaw, 2.0f);
    const BFVector3 place = mHuman->GetPosition();
    mThings.Live(2);
    EXPECT_FALSE(mHuman->mHands.mWeaponNode);
    EXPECT_LT(BFVector3::Distance(mHuman->GetPosition(), place), 0.05f);
    EXPECT_GT(mHuman->GetViewDirection().x, 0.9f);

    std::stringstream saved; // a loaded copy goes on with the work
    mHuman->WriteBin(saved);
    SimHuman& copy = *MakeSoldier({4.5f, 6, 0.1f});
    copy.ReadBin(saved);
    press(kMsgMoveBackward, false);
    mThings.Live(0.1f);
    EXPECT_TRUE(copy.mMixer->Blocks(MotionStateHandler::kShowsHim));
    mThings.Live(5);
    for (const SimHuman* const human : {mHuman, &copy}) {
        EXPECT_TRUE(human->mHands.mWeaponNode);
        EXPECT_TRUE(human->CanFireNow());
    }

    press(kMsgPerformAction, true); // the door is no longer welded, and barely delays a shot
    press(kMsgPerformAction, false);
    mThings.Live(0.3f);
    EXPECT_TRUE(mHuman->CanFireNow());
}

TEST_F(HumanMotionPlay, WeaponIsHeldUpCloseToAWallOrDoor)
{
    const auto getArms = [this](const BFVector3& place, float heading) {
        const auto get = [this] { return mHuman->mMixer->GetMotionId(kArms); };
        mHuman->RequestTeleport(place, true, heading);
        mThings.Live(0.5f);
        const std::uint16_t arms = get();
        for (int i = 0; i < 20; ++i) {
            mThings.Live(0.2f);
            EXPECT_EQ(get(), arms) << "arms must not move at x=" << place.x;
        }
        return arms;
    };
    const std::uint16_t up = getArms({0.6f, 9.8f, 0}, kBFPi);
    EXPECT_EQ(getArms({13.4f, 9, 0}, 0), up);
    EXPECT_NE(getArms({1.12f, 9.8f, 0}, kBFPi), up) << "just far enough, in spite of breathing";

    mHuman->RequestTeleport({0.6f, 9.8f, 0}, true, kBFPi);
    mHuman->Tell(kMsgSetStance, std::uint32_t(kCrouched));
    mThings.Live(1);
    mHuman->Tell(kMsgRequestLeft, true);
    for (int i = 0; i < 8; ++i) {
        mThings.Live(0.03f);
        const BonePlace& hand = *mHuman->mMixer->GetBonePlace(std::size_t(HumanBone::RightHand));
        EXPECT_GT(hand.rotation.Rotate(OzeGameConstants::kForward).z, 0.7f) << "creeping along the wall";
    }
}

TEST_F(HumanMotionPlay, RamIsEitherInHandOrOnTheBack)
{
    const std::int32_t id = mHuman->GetObjectID();
    OzeSimulationMgr::Get()->CreateInventoryForHuman(id, "squad_3.wsf");
    PostToLocalSlot(kMsgSelectItem, id, std::uint8_t(3));
    mHuman->PlaceAt({12.9f, 9, 0.1f}); // in front of a door
    mThings.Live(0.2f);
    PostToLocalSlot(kMsgUseItem, id, true);
    const auto ram = mHuman->mInventory.GetCurrentItem()->GetModel();
    bool isInHands = false;
    for (int i = 0; i < 90; ++i) {
        mThings.Live(0.016f);
        isInHands |= bool(mHuman->mHands.mItemNode);
        std::vector<BFModelNode*> models;
        mHuman->mNode->AsGroup()->CollectModels(models, true, false);
        EXPECT_EQ(std::ranges::count(models, ram.Get()), 1) << i;
    }
    EXPECT_TRUE(isInHands);
}

TEST_F(HumanMotionPlay, HitFromBehindDoesNotStopARunner)
{
    for (const float side : {1.0f, -1.0f}) {
        SCOPED_TRACE(side);
        SimHuman& guard = *MakeSoldier({5, 6, 0.1f}, BFGameObject::kNoSlot);
        PostToLocalSlot(kMsgMoveForward, guard.GetObjectID(), true);
        mThings.Live(0.5f);
        guard.ApplyDamage(
            {.mKind = kBulletDamage, .mNormal = {side, 0, 0}, .mPart = HumanRagdollModifier::kStomach});
        EXPECT_EQ(guard.mMixer->IsControllerActive(kDamage), side > 0);
        mThings.Live(2);
    }
}

TEST_F(HumanMotionPlay, StunStopsGuardsButNotPlayers)
{
    OzeGameConstants::Create("Test"); // has the walk and run rates of players
    for (SimHuman* const human : {mHuman, MakeSoldier({5, 8, 0.1f}, BFGameObject::kNoSlot)}) {
        const bool isPlayer = human == mHuman;
        SCOPED_TRACE(isPlayer);
        human->SendHeading(!isPlayer, 0);
        const BFVector3 start = human->GetPosition();
        human->Tell(kMsgSetStunned, true, BFClockMgr::Get()->GetTime(), 4.0f);
        mThings.Live(0.1f);
        PostToLocalSlot(kMsgMoveForward, human->GetObjectID(), true);
        PostToLocalSlot(kMsgLookYaw, human->GetObjectID(), 1.0f);
        mThings.Live(1);
        EXPECT_EQ(BFVector3::Distance(start, human->GetPosition()) > 1, isPlayer);
        EXPECT_EQ(human->mView.mYaw != 0, isPlayer);
    }
}

TEST_F(HumanMotionPlay, LightsShineOnBodyHeadAndAttachments)
{
    ActorData look;
    look.mBodyModel = "r_custom_01_medium_a.chr";
    look.mHeadModel = "head.chr";
    look.AddAttachment("head_attachment", "r_custom_02_goggles.qob");
    const SimHuman& human = *MakeHuman({4.5f, 6, 0.1f}, 0, BFGameObject::kNoSlot, look);
    std::vector<BFModelNode*> models;
    human.mNode->AsGroup()->CollectModels(models, true, false);
    ASSERT_EQ(models.size(), 3u); // body, head and helmet
    for (BFModelNode* const model : models) {
        EXPECT_TRUE(model->GetSubMesh(0)->mIsLitByLights) << model->GetName();
    }
}

TEST_F(HumanMotionPlay, ClimbingDownEndsOnTheFloor)
{
    mHuman->PlaceAt({11.9f, 1.25f, 2.5f}); // on the lookout, above its ladder
    mHuman->Tell(kMsgSetStance, std::uint32_t(kCrouched));
    mHuman->SendOrientation({-1, 0, 0});
    mHuman->SendViewRestore({-0.8f, 0, -0.6f});
    mThings.Live(0.5f);
    constexpr std::array kBones = {HumanBone::Pelvis, HumanBone::LeftHand};
    std::array last = {mHuman->GetBonePoint(kBones[0]), mHuman->GetBonePoint(kBones[1])};
    mHuman->Request(kMsgRequestAction, true, std::int32_t(-1));
    ASSERT_TRUE(mHuman->mState.mControls.IsClimbing());
    mHuman->Request(kMsgRequestBackward, true);
    float lowest = 1, farthest = 0;
    for (int i = 0; i < 250; ++i) {
        mThings.Live(0.016f);
        lowest = std::min(lowest, mHuman->GetPosition().z);
        for (std::size_t bone = 0; bone < kBones.size(); ++bone) {
            const BFVector3 place = mHuman->GetBonePoint(kBones[bone]);
            farthest = std::max(farthest, BFVector3::Distance(place, std::exchange(last[bone], place)));
        }
    }
    EXPECT_LT(farthest, 0.15f) << "must not jump to the ladder";
    EXPECT_FALSE(mHuman->mState.mControls.IsClimbing());
    EXPECT_GT(lowest, -0.02f);
    EXPECT_EQ(mHuman->GetStance(), std::uint32_t(kStanding));
}

TEST_F(HumanMotionPlay, PersonLoadedAtTheTopOfALadderFacesIt)
{
    mHuman->PlaceAt({11.6f, 1.25f, 2.5f});
    mHuman->SendOrientation({-1, 0, 0});
    mHuman->SendViewRestore({-0.8f, 0, -0.6f});
    mThings.Live(0.5f);
    mHuman->Request(kMsgRequestAction, true, std::int32_t(-1));
    mThings.Live(1);
    std::stringstream saved;
    mHuman->WriteBin(saved);
    SimHuman& copy = *MakeSoldier({8, 8, 0.1f}, BFGameObject::kNoSlot);
    copy.ReadBin(saved);
    mThings.Live(2);
    EXPECT_GT(copy.mState.mLife.mFacing.x, 0.99f);
}

// After packet loss, updates about a climb come in quick succession.
TEST_F(HumanMotionPlay, ReplicaGetsOntoALadderCompletelyAndOffItSmoothly)
{
    constexpr std::uint8_t kOtherMachine = 5;
    const BFVector3 top = {11.9f, 1.25f, 2.4f};
    SimHuman& copy = *MakeSoldier(top, BFGameObject::kNoSlot);
    copy.SetOwnerSlot(kOtherMachine);
    SimHumanState owner = copy.mState;
    const auto tell = [&owner, &copy](HumanClimbStep step, float heading, HumanKey key = kKeyClimb) {
        owner.mControls.mBodyYaw = owner.mControls.mAimYaw = heading;
        owner.mControls.mMotionRequest = step;
        owner.mControls.NoteKeys(key, std::uint16_t(kKeyClimb & ~key));
        owner.mControls.NoteEvent(kEventMotionRequest, 0);
        SimHumanStateUpdate update;
        update.Compute(owner, copy.mState);
        update.LeaveOutPlace();
        update.ApplyAsMessages();
    };
    tell(kMountHead, kBFPi);
    mThings.Live(0.1f);
    tell(kHangOn, 0);
    mThings.Live(3);
    EXPECT_FALSE(copy.mMixer->GetPlayingState(std::size_t(kClimb))) << "must not stop halfway";
    EXPECT_GT(copy.mState.mLife.mFacing.x, 0.99f) << "must face the ladder";
    EXPECT_NEAR(copy.GetPosition().z, top.z, 0.1f);

    tell(kReachHead, 0);
    mThings.Live(2);
    const BFVector3& toe = copy.mMixer->GetBonePlace(std::size_t(HumanBone::LeftToe))->translation;
    const BFVector3 last = toe;
    tell(kHangOn, 0, kKeyForward); // walks on at once
    mThings.Live(0.016f);
    EXPECT_FALSE(copy.mState.mControls.IsClimbing());
    EXPECT_LT(BFVector3::Distance(toe, last), 0.1f);
}

TEST_F(HumanMotionPlay, HeadAndGunFollowTheAim)
{
    constexpr float kUp = -0.7f, kDown = 0.7f;
    const auto getSlope = [this](HumanBone bone) {
        return mHuman->mMixer->GetBonePlace(std::size_t(bone))->rotation.Rotate({1, 0, 0}).z;
    };
    for (const std::uint32_t stance : {kStanding, kCrouched}) {
        SCOPED_TRACE(stance);
        mHuman->Tell(kMsgSetStance, stance);
        mHuman->SetAimPitch(kUp);
        mThings.Live(1);
        const float gun = getSlope(HumanBone::RightHand);
        EXPECT_NEAR(getSlope(HumanBone::Head), mHuman->GetViewDirection().z, 0.1f);
        mHuman->SetAimPitch(kDown);
        mThings.Live(1);
        EXPECT_NEAR(getSlope(HumanBone::Head), mHuman->GetViewDirection().z, 0.1f);
        EXPECT_LT(getSlope(HumanBone::RightHand), gun - 0.5f);
    }
}

TEST_F(HumanMotionPlay, HeadMovesSmoothlyWhenCrouchingWithTheAimDown)
{
    constexpr float kFrame = 0.016f, kFarthest = 0.1f; // distance that the head may move per frame
    mHuman->SetAimPitch(0.7f);
    mThings.Live(0.5f);
    const BFVector3& head = mHuman->mMixer->GetBonePlace(std::size_t(HumanBone::Head))->translation;
    for (const std::uint32_t stance : {kCrouched, kStanding}) {
        SCOPED_TRACE(stance);
        mHuman->Tell(kMsgSetStance, stance);
        for (int i = 0; i < 40; ++i) {
            const BFVector3 last = head;
            mThings.Live(kFrame);
            ASSERT_LT(BFVector3::Distance(head, last), kFarthest);
        }
    }
}

TEST_F(HumanMotionPlay, TheAimSettlesAfterAShotAndAReload)
{
    const auto getSpread = [this](float seconds) {
        mThings.Live(seconds);
        return mHuman->mAccuracy.GetSpreadFraction();
    };
    const float still = getSpread(0.5f);
    mHuman->Request(kMsgRequestFire, true);
    EXPECT_GT(getSpread(0.1f), still);
    mHuman->Request(kMsgRequestFire, false);
    EXPECT_FLOAT_EQ(getSpread(1), still);
    GetGun().SetState(5, 90, 0, 0);
    mHuman->Request(kMsgRequestReload);
    EXPECT_GT(getSpread(1.5f), still) << "while reloading";
    EXPECT_FLOAT_EQ(getSpread(3), still);
}

TEST_F(HumanMotionPlay, FeetDoNotSlideWhenTurningOnTheSpot)
{
    constexpr float kFrame = 0.016f, kPace = 2; // radians per second
    float slide = 0, yaw = 0;
    int frames = 0;
    while (yaw < 6) {
        const std::array feet = {mHuman->GetBonePoint(HumanBone::LeftFoot),
                                 mHuman->GetBonePoint(HumanBone::RightFoot)};
        mHuman->SetAimYaw(yaw += kPace * kFrame);
        mThings.Live(kFrame);
        if (yaw > 3) { // the turn is well under way
            const bool isRight = feet[1].z < feet[0].z;
            const BFVector3 now = mHuman->GetBonePoint(isRight ? HumanBone::RightFoot : HumanBone::LeftFoot);
            slide += BFVector3::Distance({now.x, now.y, feet[isRight].z}, feet[isRight]);
            ++frames;
        }
    }
    EXPECT_LT(slide / (float(frames) * kFrame), 0.2f) << "speed of the standing foot";

    constexpr std::uint16_t kStands = 7;
    const float heading = mHuman->mState.mControls.mBodyYaw;
    mHuman->SetAimYaw(heading + 2);
    for (int i = 0; i < 30; ++i) {
        mHuman->SetBodyYaw(heading); // turned back, as by an AI that watches a side
        mThings.Live(kFrame);
    }
    EXPECT_EQ(mHuman->mMixer->GetMotionId(kIdle), kStands);
}

TEST_F(HumanMotionPlay, HandsMoveSmoothlyInAQuickTurn)
{
    constexpr float kFrame = 0.02f, kFarthest = 0.25f; // distance that a hand may move per frame
    SimHuman& guard = *MakeSoldier({5, 6, 0.1f}, BFGameObject::kNoSlot);
    guard.mRole.mMotionClass = std::uint32_t(MotionFacts::Kind::Terrorist);
    mThings.Live(1);
    guard.SetAimYaw(0.9f); // the body stays behind
    mThings.Live(0.5f);
    guard.SendMessage22();
    float farthest = 0;
    for (int i = 0; i < 50; ++i) {
        const BFVector3 before = guard.GetBonePoint(HumanBone::LeftHand);
        if (i == 10) {
            guard.Tell(kMsgSetGesture, Gesture::kFidget); // must not end the turn
        }
        if (i == 20) {
            guard.Tell(kMsgSetAlertness, std::uint32_t(Alertness::kCombat)); // raises the weapon
        }
        mThings.Live(kFrame);
        farthest = std::max(farthest, BFVector3::Distance(before, guard.GetBonePoint(HumanBone::LeftHand)));
    }
    EXPECT_LT(farthest, kFarthest);
    EXPECT_LT(guard.mState.mLife.mFacing.x, -0.5f) << "must have turned round";
}

TEST_F(HumanMotionPlay, HandsRiseSmoothlyWhenAGuardGivesUp)
{
    constexpr float kFrame = 0.016f, kFarthest = 0.15f; // distance that a hand may move per frame
    enum Moment { kFires, kFiresOverCover, kIsHit, kReloads };
    for (const Moment moment : {kFires, kFiresOverCover, kIsHit, kReloads}) {
        SCOPED_TRACE(moment);
        SimHuman& guard = *MakeSoldier({5, 6, 0.1f}, BFGameObject::kNoSlot);
        guard.mRole.mMotionClass = std::uint32_t(MotionFacts::Kind::Terrorist);
        guard.Tell(kMsgSetAlertness, std::uint32_t(Alertness::kUnderFire));
        guard.Tell(kMsgSetStance, std::uint32_t(moment == kFiresOverCover ? kCrouched : kStanding));
        mThings.Live(1);
        if (moment <= kFiresOverCover) {
            PostToLocalSlot(kMsgFireWeapon, guard.GetObjectID(), true);
            mThings.Live(0.4f);
            PostToLocalSlot(kMsgFireWeapon, guard.GetObjectID(), false);
        } else if (moment == kIsHit) {
            guard.ApplyDamage({.mKind = kBulletDamage, .mPart = HumanRagdollModifier::kStomach});
        } else {
            guard.mInventory.GetSelectedWeapon()->SetState(5, 90, 0, 0);
            guard.Request(kMsgRequestReload);
            mThings.Live(0.3f);
        }
        guard.Tell(kMsgSetAlertness, std::uint32_t(Alertness::kGivenUp));
        guard.mInventory.mWeaponSlot = Inventory::kNoSlot;
        float farthest = 0;
        for (int i = 0; i < 150; ++i) {
            const BFVector3 before = guard.GetBonePoint(HumanBone::LeftHand);
            mThings.Live(kFrame);
            farthest =
                std::max(farthest, BFVector3::Distance(before, guard.GetBonePoint(HumanBone::LeftHand)));
        }
        EXPECT_LT(farthest, kFarthest);
        EXPECT_LT(guard.GetBonePoint(HumanBone::LeftCalf).z, 0.1f) << "must be on the knees";
    }
}

// An owner's turn ends slightly earlier or later than that of the replica.
TEST_F(HumanMotionPlay, ReplicaTurnsRoundOnlyOnce)
{
    constexpr std::uint8_t kOtherMachine = 5;
    struct Case {
        float time, heading; // of an update from the owner
    };
    for (const Case& update : {Case{0.3f, kBFPi}, {0.6f, 0}}) {
        SCOPED_TRACE(update.time);
        SimHuman& copy = *MakeSoldier({5, 6, 0.1f}, BFGameObject::kNoSlot);
        copy.SetOwnerSlot(kOtherMachine);
        mThings.Live(1);
        copy.SendMessage22();
        mThings.Live(update.time);
        HumanControls& received = copy.mReplica.mReceived.mControls;
        received.mBodyYaw = received.mAimYaw = update.heading;
        copy.CorrectToNetState(false);
        EXPECT_EQ(copy.mMixer->IsTurningRound(), update.time < 0.5f);
        for (float time = update.time; time < 1.5f; time += 0.1f) {
            mThings.Live(0.1f);
            EXPECT_LT(GetHipsFacing(copy).x, 0) << "must not turn back at " << time;
        }
        copy.RemovePhysicsObjects(); // makes room for the next one
    }
}

TEST_F(HumanMotionPlay, ReplicaSkipsADelayedQuickTurn)
{
    SimHuman& copy = *MakeSoldier({5, 6, 0.1f}, BFGameObject::kNoSlot);
    mThings.Live(0.1f);
    copy.RegisterUpdateTime(BFClockMgr::Get()->GetTime() + 0.5f); // shows the heading after the turn
    copy.SendMessage22();
    EXPECT_FALSE(copy.mMixer->IsTurningRound());
}

TEST_F(HumanMotionPlay, BodyDoesNotLeapWhenHitAroundAQuickTurn)
{
    constexpr int kStart = 5, kEnd = 45; // frames
    struct Case {
        int hit;
        bool isFatal;
    };
    for (const Case& hit :
         {Case{kStart - 3, false}, {kStart, false}, {kStart + 15, false}, {kStart + 15, true}}) {
        SimHuman& guard = *MakeSoldier({5, 6, 0.1f}, BFGameObject::kNoSlot);
        mThings.Live(1);
        for (int frame = 0; frame < kEnd; ++frame) {
            const BFVector3 before = GetHipsFacing(guard);
            if (frame == kStart) {
                guard.SendMessage22();
            }
            if (frame == hit.hit) {
                guard.ApplyDamage({.mKind = std::uint16_t(kBulletDamage | (hit.isFatal ? kFatalDamage : 0)),
                                   .mNormal = {-1, 0, 0},
                                   .mPart = HumanRagdollModifier::kStomach});
            }
            mThings.Live(0.02f);
            EXPECT_GT(GetHipsFacing(guard).Dot(before), 0.8f)
                << "hit in frame " << hit.hit << ", leaps in frame " << frame;
        }
        guard.RemovePhysicsObjects(); // makes room for the next one
    }
}

TEST_F(HumanMotionPlay, LeanReturnsUprightBeforeChangingSides)
{
    const auto getSide = [this] {
        return mHuman->mMixer->GetBonePlace(std::size_t(HumanBone::Head))->translation.y;
    };
    const float upright = getSide();
    mHuman->Request(kMsgRequestPeekLeft, true);
    mThings.Live(0.6f);
    EXPECT_GT(getSide(), upright + 0.2f);
    mHuman->Request(kMsgRequestPeekLeft, false);
    mHuman->Request(kMsgRequestPeekRight, true);
    mThings.Live(0.25f);
    EXPECT_NEAR(getSide(), upright, 0.15f) << "must come up first";
    mThings.Live(0.6f);
    EXPECT_LT(getSide(), upright - 0.2f);
    mHuman->Request(kMsgRequestPeekRight, false);
    mThings.Live(0.6f);
    EXPECT_NEAR(getSide(), upright, 0.02f);
}

TEST_F(HumanMotionPlay, BriefLeanDoesNotStopWalking)
{
    const float start = mHuman->GetPosition().x;
    mHuman->Request(kMsgRequestPeekLeft, true);
    mThings.Live(0.05f);
    mHuman->Request(kMsgRequestPeekLeft, false);
    mHuman->Request(kMsgRequestForward, true);
    mThings.Live(1);
    EXPECT_GT(mHuman->GetPosition().x, start + 1);
}

TEST_F(HumanMotionPlay, WalkingOutOfALeanStartsSmoothly)
{
    mHuman->Request(kMsgRequestPeekLeft, true);
    mThings.Live(0.5f);
    mHuman->Request(kMsgRequestPeekLeft, false);
    mHuman->Request(kMsgRequestForward, true);
    float speed = 0;
    for (int i = 0; i < 40; ++i) {
        mThings.Live(0.016f);
        const float last = std::exchange(speed, mHuman->GetVelocity().Length());
        EXPECT_LT(speed, last + 0.5f) << i;
    }
    EXPECT_GT(speed, 1);
}

TEST_F(HumanMotionPlay, BriefLeanWhileTurningDoesNotStopWalking)
{
    constexpr std::uint16_t kTurnsRight = 79;
    constexpr float kFrame = 0.02f;
    const auto turn = [this] {
        mHuman->SetAimYaw(mHuman->mState.mControls.mAimYaw - 0.05f);
        mThings.Live(kFrame);
    };
    for (int i = 0; i < 100 && mHuman->mMixer->GetMotionId(kIdle) != kTurnsRight; ++i) {
        turn();
    }
    mHuman->Request(kMsgRequestPeekLeft, true);
    for (int i = 0; i < 3; ++i) { // the turn only gets queued behind a lean that lasts for some frames
        turn();
    }
    mHuman->Request(kMsgRequestPeekLeft, false);
    turn();
    EXPECT_EQ(mHuman->mMixer->GetMotionId(kIdle), kTurnsRight);
    mHuman->SetAimYaw(mHuman->mState.mControls.mBodyYaw);
    mThings.Live(1);
    const BFVector3 start = mHuman->GetPosition();
    mHuman->Request(kMsgRequestForward, true);
    mThings.Live(1);
    EXPECT_GT(BFVector3::Distance(mHuman->GetPosition(), start), 1);
}

TEST_F(HumanMotionPlay, BodyDoesNotFallIntoAWall)
{
    SimHuman& guard = *MakeSoldier({0.4f, 8, 0.1f}, BFGameObject::kNoSlot);
    mThings.Live(0.5f);
    guard.ApplyDamage({.mForce = 0.5f,
                       .mKind = kFatalDamage | kBulletDamage,
                       .mNormal = {1, 0, 0},
                       .mPart = HumanRagdollModifier::kStomach});
    float farthest = 1;
    for (int i = 0; i < 60; ++i) {
        mThings.Live(0.033f);
        farthest = std::min(farthest, guard.GetBonePoint(HumanBone::Head).x);
    }
    EXPECT_GT(farthest, -0.05f);
}

TEST_F(HumanMotionPlay, HitThrowsBackALivingGuardForAMoment)
{
    const SimHuman& guard = *MakeSoldier({5, 6, 0.1f}, BFGameObject::kNoSlot);
    const auto getHead = [&guard] {
        return guard.mMixer->GetBonePlace(std::size_t(HumanBone::Head))->translation;
    };
    constexpr auto kChest = std::uint32_t(HumanBone::Chest);
    mThings.Live(1);
    const BFVector3 still = getHead();
    const BFVector3 wound = guard.GetPosition() + still;
    PostToLocalSlot(kMsgHitReport, guard.GetObjectID(), -1, 0.5f, wound, BFVector3{-1, 0, 0}, kChest);
    float farthest = still.x;
    for (int i = 0; i < 6; ++i) {
        mThings.Live(0.033f);
        farthest = std::min(farthest, getHead().x);
    }
    EXPECT_LT(farthest, still.x - 0.05f);
    mThings.Live(1);
    EXPECT_NEAR(getHead().x, still.x, 0.02f);
}

TEST_F(HumanMotionPlay, APistolKicksWithEachShot)
{
    mHuman->Request(kMsgRequestSwitchWeapon);
    mThings.Live(3);
    const auto shoot = [this] {
        mHuman->Request(kMsgRequestFire, true);
        mThings.Live(0.1f);
        mHuman->Request(kMsgRequestFire, false);
        const std::uint16_t shot = mHuman->mMixer->GetMotionId(kFire);
        const MotionState* const state =
            mHuman->mMixer->GetManager().GetPlayingState(kSoldierArmsLayer, shot);
        return state && !state->Has(MotionState::kHeld);
    };
    EXPECT_TRUE(shoot());
    mThings.Live(0.5f);
    EXPECT_TRUE(shoot());
}

TEST_F(HumanMotionPlay, HeadshotsAndBlastsStartTheRagdollAtOnce)
{
    const struct {
        DamageKind kind;
        HumanBone bone;
        float force;
    } kWounds[] = {{kBulletDamage, HumanBone::Head, 0.5f}, {kBlastDamage, HumanBone::Chest, 8}};
    float y = 4;
    for (const auto& [kind, bone, force] : kWounds) {
        SimHuman& guard = *MakeSoldier({5, y += 2, 0.1f}, BFGameObject::kNoSlot);
        mThings.Live(0.5f);
        const BFVector3 place = guard.GetPosition(), wound = guard.GetBonePoint(bone);
        guard.mSenses.mMotionLevel = 0;
        guard.ApplyDamage({.mForce = force,
                           .mKind = std::uint16_t(kFatalDamage | kind),
                           .mNormal = {1, 0, 0},
                           .mPart = std::uint32_t(bone)});
        guard.SendHitReport({-1, force, wound, {-1, 0, 0}, std::uint32_t(bone)});
        mThings.Live(0.05f);
        EXPECT_TRUE(guard.mMixer->IsRagdollActive());
        mThings.Live(0.2f);
        EXPECT_GT(guard.GetMotionLevel(), 0.1f) << "the motion sensor shows the fall";
        mThings.Live(3);
        EXPECT_LT(guard.GetBonePoint(HumanBone::Head).z, 0.6f);
        EXPECT_LT(BFVector3::Distance(guard.GetPosition(), place), 3);
    }
}

TEST_F(HumanMotionPlay, ShortFramesDoNotFlingTheDeadAway)
{
    const BFVector3 place = mHuman->GetPosition();
    mHuman->ApplyDamage({.mKind = kFatalDamage | kBulletDamage,
                         .mNormal = {1, 0, 0},
                         .mPart = HumanRagdollModifier::kStomach});
    mThings.Live(1.5f, 2);
    EXPECT_LT(BFVector3::Distance(mHuman->GetBonePoint(HumanBone::Pelvis), place), 1.5f);
}

TEST_F(HumanMotionPlay, TheDeadLieOnTheFloor)
{
    EXPECT_GT(mHuman->GetBonePoint(HumanBone::Head).z, 1.6f);
    std::vector<SimHuman*> dead = {mHuman};
    for (const float y : {8.0f, 9.5f, 11.0f}) { // these fall on their faces
        dead.push_back(MakeSoldier({4, y, 0.1f}, BFGameObject::kNoSlot));
    }
    mThings.Live(0.5f);
    for (SimHuman* const human : dead) {
        human->ApplyDamage({.mKind = kFatalDamage | kBulletDamage,
                            .mNormal = {human == mHuman ? 1.0f : -1.0f, 0, 0},
                            .mPart = HumanRagdollModifier::kStomach});
    }
    mThings.Live(5);
    for (const SimHuman* const human : dead) {
        for (const HumanBone bone : {HumanBone::Head, HumanBone::LeftFoot, HumanBone::RightFoot,
                                     HumanBone::LeftForearm, HumanBone::RightForearm}) {
            SCOPED_TRACE(int(bone));
            EXPECT_NEAR(human->GetBonePoint(bone).z, 0.15f, 0.25f);
        }
    }
    const BFVector3 hips = mHuman->GetBonePoint(HumanBone::Pelvis), place = mHuman->GetPosition();
    EXPECT_LT(BFVector3::Distance({hips.x, hips.y, place.z}, place), 0.1f);
    mHuman->SetLod(2); // the camera moves away
    EXPECT_LT(BFVector3::Distance(mHuman->mNode->GetWorldSphere().center, hips), 1);
    mHuman->SetLod(1); // the camera returns
    mThings.Live(0.1f);
    constexpr std::size_t kHead = 1;
    EXPECT_FALSE(mHuman->mMixer->GetManager().GetCharacter(0, kHead)->GetMorph().empty()) << "closed eyes";
    mHuman->Tell(kMsgLeaveWorld);
    EXPECT_TRUE(mHuman->mMixer->GetRagdoll().GetBodyPosition(HumanRagdollModifier::kStomach).IsZero());
}

} // namespace
