#include "code/sound/BulletSounds.h"
#include "code/sound/TestMissionSound.h"

namespace {

TEST(BulletSounds, AreHeardNearTheirFlightAndImpact)
{
    constexpr std::uint32_t kConcrete = 42, kNothing = 0;
    const TestMissionSound sound;
    const BFVector3 listener = SndMgr::Get()->GetListenerPosition();
    const struct {
        const char* name;
        float from, to; // along x, seen from the listener
        float aside;
        std::uint32_t material;
        bool isOwn, isHeard;
    } cases[] = {
        {"strikes a wall beside him", -5, 2, 0, kConcrete, true, true},
        {"strikes one far away", -5, 40, 0, kConcrete, true, false},
        {"strikes what makes no sound", -5, 2, 0, kNothing, false, false},
        {"cracks past", -14, 40, 0.4f, kNothing, false, true},
        {"whizzes past", -14, 40, 2, kNothing, false, true},
        {"passes too far away", -14, 40, 4, kNothing, false, false},
        {"is his own", -14, 40, 0.4f, kNothing, true, false},
        {"was fired from beside him", -8, 40, 2, kNothing, false, false},
        {"ends before him", -40, -25, 0, kNothing, false, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const BFVector3 line = listener + BFVector3{0, c.aside, 0};
        BulletSounds::Play({.origin = line + BFVector3{c.from, 0, 0},
                            .direction = {1, 0, 0},
                            .end = line + BFVector3{c.to, 0, 0},
                            .normal = {-1, 0, 0},
                            .material = c.material,
                            .isOwn = c.isOwn,
                            .isOfMap = true});
        EXPECT_EQ(TestMissionSound::Listen() > 0.0005f, c.isHeard);
    }
}

TEST(BulletSounds, ImpactIsHeardOnTheStruckSideOfAWall)
{
    constexpr std::uint32_t kBrick = 38;
    const TestMissionSound sound; // listens in front of the hall, whose door is shut
    for (const float side : {9.9f, 10.5f, 11.3f}) {
        const auto hear = [side](float way) {
            BulletSounds::Play({.origin = {14 - 3 * way, side, 1},
                                .direction = {way, 0, 0},
                                .end = {14, side, 1},
                                .normal = {-way, 0, 0},
                                .material = kBrick,
                                .isOwn = true,
                                .isOfMap = true});
            return TestMissionSound::Listen();
        };
        const float outside = hear(1), inside = hear(-1);
        EXPECT_GT(outside, 4 * inside) << side;
    }
}

TEST(BulletSounds, OtherMachinesFindWhatAShotHit)
{
    const TestMissionSound sound; // listens in front of the yard's east wall
    OzeGameConstants::Create("Test");
    const SimHuman* const shooter = MakeHuman({8, 11, 0.1f}, 0, 2);
    Loadout loadout;
    loadout.mSlots[0] = {.kind = Loadout::kFirearm, .file = "m36c.gun"};
    OzeSimulationMgr::Get()->CreateInventoryFromLoadout(shooter->GetObjectID(), loadout);
    TestMissionSound::Listen(1);
    const auto isHeard = [&](std::uint8_t host) {
        BFGameRulesMgr::Get()->SetTeamAuthority(host, kPlayersTeam);
        PostToLocalSlot(kMsgShotNotice, shooter->GetObjectID(), std::uint8_t(0), BFVector3{1, 0, 0}, 6.0f);
        return TestMissionSound::Listen() > 0.0005f;
    };
    EXPECT_FALSE(isHeard(0)) << "the host hears impacts by other messages";
    EXPECT_TRUE(isHeard(5));
    MakeHuman({10, 11, 0.1f}, 0, 2);
    EXPECT_TRUE(isHeard(5)) << "a deliberate miss must hit the wall behind the person";
}

} // namespace
