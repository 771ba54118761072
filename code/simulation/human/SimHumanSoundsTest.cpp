#include "code/simulation/UsePhase.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/HumanMotionEvents.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/sound/GameSounds.h"
#include "code/sound/TestMissionSound.h"
#include "common/code/animation/MotionManager.h"

namespace {

class SimHumanSounds : public testing::Test, public TestMissionSound {
protected:
    Firearm* TakeGun(const char* file) const { return TakeGun(*mHuman, file); }
    static Firearm* TakeGun(SimHuman& human, const char* file)
    {
        const std::int32_t id = human.GetObjectID();
        PostToLocalSlot(kMsgAddItem, id, std::uint8_t(0), BFString(file), Firearm::kClassID, 0u);
        PostToLocalSlot(kMsgSelectWeapon, id, std::uint8_t(0));
        return human.mInventory.GetSelectedWeapon();
    }
};

TEST_F(SimHumanSounds, FootstepsDependOnFloorPaceAndDistance)
{
    HumanMotionControlMixer mixer(*mHuman);
    const auto step = GetHumanMotionEvents().Create(0, "FootDown%1");
    ASSERT_TRUE(step);
    const auto listen = [&] {
        step->Fire(mixer, {});
        return Listen();
    };
    const float own = listen();
    EXPECT_GT(own, 0.001f);
    mHuman->mState.mControls.mKeys |= kSpeedRun;
    EXPECT_GT(listen(), own);
    mHuman->mStride.mFloorMaterial = HumanStride::kNoMaterial;
    EXPECT_EQ(listen(), 0);

    SimHuman* const other = MakeHuman({10, 9.5f, 0.1f}, 0, BFGameObject::kNoSlot);
    other->mStride.mFloorMaterial = 35;
    PostToLocalSlot(kMsgFootstep, other->GetObjectID(), true);
    const float near = Listen();
    EXPECT_GT(near, 0.0005f);
    SndMgr::Get()->UpdateListener({-12, 9.5f, 0}, {1, 0, 0});
    PostToLocalSlot(kMsgFootstep, other->GetObjectID(), true);
    EXPECT_LT(Listen(), near / 2);
}

TEST_F(SimHumanSounds, GunsAreHeardFiringClickingAndReloading)
{
    Firearm* const gun = TakeGun("m9.gun");
    ASSERT_TRUE(gun);
    gun->SetState(2, 30, 0, 0);
    gun->StartUse(*mHuman);
    const float shot = Listen();
    gun->StopUse(*mHuman);
    EXPECT_GT(shot, 0.01f);
    EXPECT_EQ(Listen(), 0);
    gun->SetState(0, 30, 0, 0);
    PostToLocalSlot(kMsgFireWeapon, mHuman->GetObjectID(), true);
    const float click = Listen();
    EXPECT_GT(click, 0.001f);
    EXPECT_LT(click, shot);
    mHuman->StartReloadIfNeeded();
    EXPECT_GT(Listen(), 0.001f);
    EXPECT_TRUE(gun->IsMagazineFull());
}

TEST_F(SimHumanSounds, ReloadSoundEndsWhenThePersonDies)
{
    SimHuman* const guard = MakeHuman({12, 10.5f, 0.1f}, 0, BFGameObject::kNoSlot);
    Firearm* const gun = TakeGun(*guard, "as9.gun");
    ASSERT_TRUE(gun);
    const auto listen = [&](bool dies) { // to the second half of the recording
        gun->SetState(0, 30, 0, 0);
        guard->StartReloadIfNeeded();
        EXPECT_GT(Listen(0.5f), 0.001f);
        if (dies) {
            DamageInfo wound;
            wound.mKind = kFatalDamage;
            guard->ApplyDamage(wound);
        }
        Listen(0.1f);
        return Listen();
    };
    EXPECT_GT(listen(false), 0.001f);
    EXPECT_EQ(listen(true), 0);
}

TEST_F(SimHumanSounds, AutomaticFireIsHeardUntilTheTriggerIsReleased)
{
    Firearm* const gun = TakeGun("as9.gun");
    ASSERT_TRUE(gun);
    gun->SetFireMode(RateOfFireSelector::kFullAuto);
    gun->StartUse(*mHuman);
    for (int i = 0; i < 15; ++i) { // longer than the recording
        gun->ContinueUse(*mHuman);
        EXPECT_GT(Listen(0.1f), 0.01f);
    }
    gun->StopUse(*mHuman);
    EXPECT_GT(Listen(0.2f), 0.001f) << "must end with an echo";
    Listen(2.5f);
    EXPECT_EQ(Listen(0.5f), 0);
}

TEST_F(SimHumanSounds, AutomaticFireSoundsForAsManyShotsAsWereFired)
{
    Firearm* const gun = TakeGun("as9.gun");
    ASSERT_TRUE(gun);
    const auto hear = [](int frames) {
        std::vector<float> heard;
        for (int i = 0; i < frames; ++i) {
            TestClock::Wait(20);
            SndMgr::Get()->Update();
            const std::vector<float> frame = snd::probe::Listen(*SndMgr::Get()->GetDevice(), 0.02f);
            heard.insert(heard.end(), frame.begin(), frame.end());
        }
        return snd::probe::Level(heard, 0);
    };
    const auto listenAfterRelease = [&](int frames) {
        gun->SetState(30, 0, RateOfFireSelector::kFullAuto, 0);
        gun->StartUse(*mHuman);
        hear(frames);
        gun->StopUse(*mHuman);
        const float level = hear(2);
        Listen(2);
        return level;
    };
    const float shot = listenAfterRelease(1), echo = listenAfterRelease(5); // the next shot would be due
    EXPECT_GT(shot, 2 * echo);
}

TEST_F(SimHumanSounds, BurstSoundEndsWithTheMagazine)
{
    Firearm* const gun = TakeGun("as9.gun");
    ASSERT_TRUE(gun);
    const auto listenLater = [&](std::uint16_t rounds) { // measures the level at the time of the third shot
        gun->SetState(rounds, 0, RateOfFireSelector::kBurst, 0);
        gun->StartUse(*mHuman);
        Listen(0.1f);
        const float level = Listen(0.1f);
        gun->StopUse(*mHuman);
        Listen();
        return level;
    };
    const float all = listenLater(3);
    EXPECT_GT(all, 0.01f);
    EXPECT_LT(listenLater(1), all / 2);
    constexpr std::uint8_t kOtherMachine = 5;
    mHuman->SetOwnerSlot(kOtherMachine);
    EXPECT_GT(listenLater(1), all / 2) << "the rounds of other machines' players are only estimated";
}

TEST_F(SimHumanSounds, PelletsOfOneShotSoundLikeOneHit)
{
    const auto listen = [this](int pellets) {
        for (int i = 0; i < pellets; ++i) {
            PlayOwnSound(*mHuman, OwnSound::BulletHit);
        }
        return Listen();
    };
    const float one = listen(1);
    EXPECT_GT(one, 0.001f);
    EXPECT_LT(listen(8), 1.5f * one);
}

TEST_F(SimHumanSounds, PlayersOnlyHearTheirOwnClothes)
{
    PostToLocalSlot(kMsgStanceDown, mHuman->GetObjectID(), true);
    EXPECT_EQ(mHuman->GetStance(), kCrouched);
    EXPECT_GT(Listen(), 0.001f);
    const SimHuman* const other = MakeHuman({12, 10.5f, 0.1f}, 0, BFGameObject::kNoSlot);
    PostToLocalSlot(kMsgStanceDown, other->GetObjectID(), true);
    EXPECT_EQ(other->GetStance(), kCrouched);
    EXPECT_EQ(Listen(), 0);
}

TEST_F(SimHumanSounds, CuttingIsHeardUntilThePersonOrTheDoorIsGone)
{
    const std::int32_t door = TestThings::Find<SimDoor>("yard_d_1<door>")->GetObjectID();
    SimHuman* const other = MakeHuman({13, 9, 0.1f}, 0, BFGameObject::kNoSlot);
    const auto cut = [&] {
        PostToLocalSlot(kMsgManipulateObject, door, other->GetObjectID(), std::uint8_t(kUseStarted));
        return Live(2);
    };
    EXPECT_GT(cut(), 0.001f);
    PostToLocalSlot(kMsgLeaveWorld, door); // blown up, or hidden by a script
    Live(0.1f);
    EXPECT_EQ(Live(1), 0);
    PostToLocalSlot(kMsgEnterWorld, door);
    EXPECT_GT(cut(), 0.001f);
    other->ApplyDamage({.mKind = kFatalDamage}); // no message ends the use, as after a lost connection
    Live(2);                                     // until the body has fallen
    EXPECT_EQ(Live(1), 0);
}

TEST_F(SimHumanSounds, DoorsAreHeardOpeningAndClosing)
{
    const auto* const door = TestThings::Find<SimDoor>("yard_d_1<door>");
    const auto use = [&](bool opens) {
        PostToLocalSlot(kMsgOperateDoor, door->GetObjectID(), -1, std::uint8_t(opens));
    };
    use(true);
    EXPECT_GT(Listen(), 0.001f);
    TestThings::Live(1.5f);
    EXPECT_EQ(Listen(), 0) << "must be silent once open";
    use(false);
    EXPECT_GT(Listen(), 0.001f);
    TestThings::Live(1.5f);
    EXPECT_GT(Listen(), 0.001f) << "must be heard falling shut";
}

} // namespace
