#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/senses/SoundPropagationManager.h"
#include "code/sound/GameSounds.h"
#include "code/sound/TestMissionSound.h"
#include "common/code/sound/ResidentSndEmitter.h"

namespace {

TEST(Listeners, SecondPlayerOfASplitScreenHearsNearbySounds)
{
    constexpr std::int32_t kDoorShuts = 0x60006;
    constexpr BFVector3 kHall = {20, 10, 1.5f}, kBeside = {1, 0, 0};
    const TestMissionSound sound({2, 9, 0.1f}); // in the yard; the door to the hall is shut
    const auto hear = [&](const BFVector3& place) {
        SndMgr::Get()->PlayEmitterAt(kDoorShuts, place);
        return TestMissionSound::Listen();
    };
    const float alone = hear(kHall + kBeside);
    OzeStateMgr::Get()->SetFlags(BFGameStateMgr::kSplitScreen, true);
    OzeSimulationMgr::Get()->QuickStartup();
    OzeSimulationMgr::Get()->GetCamera(1)->SetView({.mPosition = kHall});
    SndMgr::Get()->UpdateListener(kHall, {1, 0, 0}, 1, 2);
    const float beside = hear(kHall + kBeside);
    EXPECT_GT(beside, 0.01f);
    EXPECT_LT(alone, beside / 5);
    EXPECT_GT(hear(SndMgr::Get()->GetListenerPosition() + kBeside), beside / 2) << "near the first player";
}

TEST(Listeners, BlastNearTheSecondPlayerDeafensUntilTheirDeath)
{
    const TestMissionSound sound({2, 9, 0.1f});
    SimHuman* const second = MakeHuman({20, 10, 0.1f}, 0, 1);
    PlayExplosionSound(ExplosionVisual::Grenade, {20, 8, 0.5f});
    EXPECT_TRUE(SndMgr::Get()->IsDeafened());
    DamageInfo wound;
    wound.mKind = kFatalDamage;
    second->ApplyDamage(wound);
    EXPECT_FALSE(SndMgr::Get()->IsDeafened()) << "the first player was too far away";
}

TEST(Listeners, SoundInAWindowIsHeardDirectlyOnBothSides)
{
    constexpr std::int32_t kPaneBreaks = 0x520009;
    constexpr BFVector3 kWindow = {14, 4, 1.4f};
    const TestMissionSound sound;
    struct Case {
        BFVector3 ear;
        bool isBeside;
    };
    for (const Case& c : {Case{{12, 3, 1.5f}, true}, {{16, 5, 1.5f}, true}, {{16, 9, 1.5f}, false}}) {
        TestMissionSound::ListenAt(c.ear);
        SndEmitter* const emitter = SndMgr::Get()->PlayEmitterAt(kPaneBreaks, kWindow);
        ASSERT_TRUE(emitter);
        EXPECT_EQ(emitter->GetHeardPosition() == kWindow, c.isBeside) << c.ear;
    }
}

TEST(Listeners, SoundRoundTwoCornersComesFromTheNearOpening)
{
    constexpr std::int32_t kDoorShuts = 0x60006;
    const TestMissionSound sound({18.5f, 10, 0.1f}); // in the hall; the yard is heard through the store
    SndEmitter* const emitter = SndMgr::Get()->PlayEmitterAt(kDoorShuts, {4, 11.5f, 4.5f});
    ASSERT_TRUE(emitter);
    OzeSimulationMgr::Get()->GetSoundPropagation().PropagateEmitter(*emitter);
    const BFVector3 way = emitter->GetHeardPosition() - SndMgr::Get()->GetListenerPosition();
    EXPECT_LT(way.y, 0);
    EXPECT_LT(way.x, 0);
    EXPECT_GT(way.z, 0);
}

} // namespace
