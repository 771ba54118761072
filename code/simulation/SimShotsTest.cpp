#include "code/simulation/human/TestHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/objects/SimDestructible.h"
#include "code/simulation/objects/SurfaceMaterials.h"
#include "code/simulation/objects/TestRope.h"
#include "common/code/framework/TestManagers.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class SimShotsTest : public testing::Test {
protected:
    SimShotsTest()
    {
        OzeGameConstants::Create("Test");
        mShooter = MakeHuman({2.5f, 5.2f, 0}, 0, 0);
        Arm("m36c.gun");
    }
    void Arm(const char* gun)
    {
        Loadout loadout;
        loadout.mSlots[0] = {.kind = Loadout::kFirearm, .file = gun};
        OzeSimulationMgr::Get()->CreateInventoryFromLoadout(mShooter->GetObjectID(), loadout);
    }
    void Shoot(const BFVector3& direction, const BFVector3& muzzle = {2.5f, 5.2f, 1}) const
    {
        PostToLocalSlot(kMsgFireRequest, mShooter->GetObjectID(), std::uint8_t(0), muzzle, direction);
    }

    TestThings mThings;
    SimHuman* mShooter;
};

TEST_F(SimShotsTest, ReportDependsOnWhatTheShotHits)
{
    TestListener heard({kMsgShotImpact, kMsgShotMiss, kMsgShotHit});
    struct Case {
        const char* name;
        BFVector3 muzzle, direction;
        std::uint16_t told;
    };
    for (const Case& c : {Case{"sky", {2.5f, 5.2f, 1}, {0, 0, 1}, kMsgShotMiss},
                          {"floor", {2.5f, 5.2f, 1}, {0, 0, -1}, kMsgShotImpact},
                          {"door", {12, 9, 1}, {1, 0, 0}, kMsgShotHit}}) {
        SCOPED_TRACE(c.name);
        Shoot(c.direction, c.muzzle);
        EXPECT_THAT(heard.Take(), testing::Contains(c.told).Times(1));
    }
}

TEST_F(SimShotsTest, AIShotsDoNotStartInsideTheWallBehind)
{
    MakeHuman({10, 7, 0.1f}, 0, 0);
    mShooter = MakeHuman({13.6f, 7, 0.1f}, kBFPi, BFGameObject::kNoSlot); // controlled by the AI
    Arm("m36c.gun");
    mThings.Live(0.1f);
    TestListener heard({kMsgShotImpact, kMsgShotHit});
    Shoot({-1, 0, 0}, {13.6f, 7, 1.2f});
    EXPECT_THAT(heard.Take(), ElementsAre(kMsgShotHit));
}

TEST_F(SimShotsTest, BulletTugsAtARopeAndHitsThePersonBehindIt)
{
    const SimHuman* const victim = MakeHuman({10, 5.2f, 0}, 0, BFGameObject::kNoSlot);
    SimSoftBody& rope = *AddRope({7, 5.2f, 8});
    mThings.Live(0.1f);
    const auto isTugged = [&](const BFVector3& muzzle) {
        const std::vector before(rope.GetCloth().GetPoints().begin(), rope.GetCloth().GetPoints().end());
        Shoot({1, 0, 0}, muzzle);
        return !std::ranges::equal(before, rope.GetCloth().GetPoints());
    };
    EXPECT_FALSE(isTugged({2.5f, 5.6f, 1})) << "the bullet passes beside it";
    EXPECT_FALSE(victim->IsWounded());
    EXPECT_TRUE(isTugged({2.5f, 5.2f, 1}));
    EXPECT_TRUE(victim->IsWounded());
    BFBox bounds;
    bounds.SetFromPoints(rope.GetCloth().GetPoints());
    EXPECT_LT(bounds.max.x, 8) << "must not look torn";
    rope.Furl(true);
    EXPECT_FALSE(isTugged({2.5f, 5.2f, 8}));
}

// Other machines report where their players shoot, throw or place something. They may cheat.
TEST_F(SimShotsTest, RejectsUnreachablePositionsFromOtherMachines)
{
    constexpr std::uint8_t kOtherMachine = 5, kGun = 0, kGrenade = 2, kCharge = 3;
    Loadout loadout;
    loadout.mHasSettings = 1;
    loadout.mSlots = {{{.kind = Loadout::kFirearm, .file = "m36c.gun"},
                       {},
                       {.kind = Loadout::kThrown, .file = "frag.prj", .uses = 9},
                       {.kind = Loadout::kHandHeld, .file = "claymore.itm", .uses = 9}}};
    OzeSimulationMgr::Get()->CreateInventoryFromLoadout(mShooter->GetObjectID(), loadout);
    SimHuman* const victim = MakeHuman({12, 5.2f, 0}, 0, BFGameObject::kNoSlot);
    mThings.Live(0.1f);
    mShooter->SetOwnerSlot(kOtherMachine);
    mShooter->SetControlState(BFGameObject::kReplica);
    const std::int32_t id = mShooter->GetObjectID();
    const BFVector3 eyes = mShooter->GetViewPoint(), chest = victim->GetBonePoint(HumanBone::Chest),
                    way{1, 0, 0};
    struct Case {
        const char* name;
        BFVector3 start, hit;
        bool isShot, isThrown;
    };
    TestListener heard({kMsgDamage, kMsgLaunchProjectile, kMsgPlaceExplosive});
    BFRayCastResult far; // a hit on a loose object that the shot would pass through
    far.mPart = kSafetyGlass << 8;
    far.mPoint = chest - way * 0.3f;
    TestThings::Find<SimDestructible>("yard_keg<havok>")->SendHitReport(id, kGun, eyes, way, far, false);
    EXPECT_THAT(heard.Take(), testing::SizeIs(1)) << "only the keg is damaged";
    for (const Case& c : {Case{"where he is", eyes, chest, true, true},
                          {"where he has run since he was heard of", eyes + way * 3, chest, true, true},
                          {"beside his victim", chest - way, chest, false, false},
                          {"what he hits lies before his gun", eyes, eyes + way * 0.1f, false, true}}) {
        SCOPED_TRACE(c.name);
        BFRayCastResult hit;
        hit.mPart = std::uint32_t(HumanBone::Chest);
        hit.mPoint = c.hit;
        victim->SendHitReport(id, kGun, c.start, way, hit, false);
        EXPECT_THAT(heard.Take(), testing::SizeIs(c.isShot ? 1 : 0));
        PostToLocalSlot(kMsgRequestLaunch, id, kGrenade, c.start, way, 1.0f);
        EXPECT_THAT(heard.Take(), testing::SizeIs(c.isThrown ? 1 : 0));
        PostToLocalSlot(kMsgRequestPlaceItem, id, kCharge, c.start, BFQuaternion(), -1, -1.0f);
        EXPECT_THAT(heard.Take(), testing::SizeIs(c.isThrown ? 1 : 0));
    }
}

TEST_F(SimShotsTest, ShotgunReportsEachPelletButOnlyOneShot)
{
    Firearm& weapon = *mShooter->mInventory.GetWeapon(0);
    auto& gun = static_cast<GunFile&>(*weapon.GetData());
    gun.mWeaponClass = WeaponClass::Shotgun;
    gun.mAttachments[weapon.GetConfigurationIndex()].mWeapon.mPelletCount = 3;
    TestListener heard({kMsgShotMiss, kMsgShotNotice});
    Shoot({0, 0, 1});
    // The last pellet triggers the notice to other machines; then the shooter's own machine gets its notice.
    EXPECT_THAT(heard.Take(), ElementsAre(kMsgShotMiss, kMsgShotMiss, kMsgShotMiss, kMsgShotNotice));
}

// The release of the trigger may overtake the last shots of a burst.
TEST_F(SimShotsTest, CountsShotsOfRemotePlayersAfterTheTriggerIsReleased)
{
    constexpr std::uint8_t kOtherMachine = 5, kSlot = 0;
    Firearm& gun = *mShooter->mInventory.GetWeapon(kSlot);
    const int magazine = gun.GetMagazine();
    mShooter->SetOwnerSlot(kOtherMachine);
    gun.StartUse(*mShooter);
    gun.StopUse(*mShooter);
    for (int i = 0; i < 3; ++i) {
        PostToLocalSlot(kMsgShotMiss, mShooter->GetObjectID(), kSlot, BFVector3{0, 0, 1}, true);
    }
    EXPECT_EQ(gun.GetMagazine(), magazine - 3);
    static_cast<GunFile&>(*gun.GetData()).mWeaponClass = WeaponClass::GrenadeLauncher; // reports no bullets
    gun.StartUse(*mShooter);
    EXPECT_EQ(gun.GetMagazine(), magazine - 4);
    EXPECT_EQ(mShooter->GetStatistics().mCounters[PlayerStatistics::kShots], 4);
}

TEST_F(SimShotsTest, MissEndsTheStreak)
{
    const std::int32_t& streak = mShooter->GetStatistics().mCounters[PlayerStatistics::kHitStreak];
    for (const BFVector3& direction : {BFVector3{0, 0, 1}, {0, 0, -1}}) {
        SCOPED_TRACE(direction.z);
        mShooter->SetStatistic(PlayerStatistics::kHitStreak, 3);
        EXPECT_EQ(streak, 3);
        Shoot(direction);
        EXPECT_EQ(streak, 0);
    }
}

} // namespace
