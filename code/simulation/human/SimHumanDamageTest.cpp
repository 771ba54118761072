#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/data/HandHeldItemFile.h"
#include "code/data/ItemData.h"
#include "code/simulation/PlayerStatistics.h"
#include "code/simulation/human/HumanTarget.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/objects/TestThings.h"
#include "code/sound/VoiceCues.h"

#include <gmock/gmock.h>
#include <numbers>

namespace {

using testing::ElementsAre;
using L = DamageLocation;
using S = PlayerStatistics;

// The player in the yard, facing a guard a few metres away.
class SimHumanDamageTest : public testing::Test {
protected:
    SimHumanDamageTest()
    {
        OzeGameConstants::Create("Test");
        mPlayer = MakeHuman({2.5f, 2, 0}, std::numbers::pi_v<float> / 2, 0);
        mGuard = MakeHuman({2.5f, 7, 0}, -std::numbers::pi_v<float> / 2, BFGameObject::kNoSlot);
        mPlayer->mTeam = 0;
        mGuard->mTeam = 1;
        OzeSimulationMgr::Get()->CreateInventoryForHuman(mPlayer->GetObjectID(), "r_tavrek_default.wsf");
        mPlayer->mView.mIsScoped = true; // shots go exactly where the player aims
        mThings.Live(0.1f);
    }
    void StepClose() // each hit kills at this distance
    {
        EXPECT_TRUE(mPlayer->PlaceAt({2.5f, 5.9f, 0.1f}));
        mThings.Live(0.1f);
    }
    void FireAt(HumanBone bone)
    {
        const BFVector3 target = mGuard->GetPlace().TransformPoint(HumanTarget::GetBonePoint(bone, false));
        PostToLocalSlot(kMsgSetAim, mPlayer->GetObjectID(), target - mPlayer->GetViewPoint());
        PostToLocalSlot(kMsgFireWeapon, mPlayer->GetObjectID(), true);
        PostToLocalSlot(kMsgFireWeapon, mPlayer->GetObjectID(), false);
    }
    bool IsHurt(DamageLocation location) const
    {
        const DamageModel& damage = mGuard->mState.mControls.mDamage;
        return damage.mCurrent[std::size_t(location)] < damage.mMaximum[std::size_t(location)];
    }
    void Heal() const
    {
        mGuard->mState.mControls.mDamage.ResetCurrent();
        mGuard->mState.mControls.mIsStunned = false;
        mGuard->mState.mLife.mTimeOfDeath = HumanLife::kAlive;
        mGuard->AddPhysicsObjects();
    }
    static void Wound(SimHuman& human, std::uint16_t kind)
    {
        DamageInfo damage;
        damage.mKind = kind;
        human.ApplyDamage(damage);
    }

    TestThings mThings;
    SimHuman *mPlayer, *mGuard;
};

TEST_F(SimHumanDamageTest, ShotWoundsTheHitLocationAndKillsAtCloseRange)
{
    struct Case {
        HumanBone bone;
        DamageLocation location;
    };
    StepClose();
    for (const Case& c : {Case{HumanBone::Head, L::Head},
                          {HumanBone::Chest, L::Torso},
                          {HumanBone::LeftCalf, L::LeftLeg},
                          {HumanBone::RightCalf, L::RightLeg}}) {
        SCOPED_TRACE(int(c.bone));
        Heal();
        mThings.Live(0.2f);
        TestListener heard({kMsgHumanKilled});
        FireAt(c.bone);
        for (const DamageLocation location : {L::Head, L::Torso, L::LeftLeg, L::RightLeg}) {
            EXPECT_EQ(IsHurt(location), location == c.location);
        }
        EXPECT_TRUE(mGuard->IsDead());
        EXPECT_THAT(heard.Take(), ElementsAre(kMsgHumanKilled));
    }
    EXPECT_EQ(mPlayer->mInventory.GetSelectedWeapon()->GetMagazine(), 30 - 4);
}

TEST_F(SimHumanDamageTest, DamageThroughAPaneDependsOnTheWholeRange)
{
    constexpr float kPower = 0.5f; // what a bullet keeps after passing the pane
    const BFVector3 way = {0, 1, 0};
    BFRayCastResult hit;
    hit.mPart = std::uint32_t(HumanBone::Chest);
    hit.mPoint = mGuard->GetTargetPoint();
    for (const float travelled : {10.0f, 0.1f}) {
        SCOPED_TRACE(travelled);
        mGuard->ProcessHitLocally(mPlayer->GetObjectID(), 0, hit.mPoint - way, way, hit, travelled, kPower);
        EXPECT_TRUE(IsHurt(L::Torso));
        EXPECT_EQ(mGuard->IsDead(), travelled < 1);
    }
}

TEST_F(SimHumanDamageTest, StatisticsTellFriendFromFoe)
{
    OzeStateMgr::Get()->SetState(OzeStateMgr::MakeState(OzeStateMgr::kTypePlaying, OzeStateMgr::kHost));
    const auto& counters = mPlayer->GetStatistics().mCounters;
    StepClose();
    FireAt(HumanBone::Head);
    EXPECT_FALSE(mGuard->IsDead()) << "people must be protected just after they spawn";
    mThings.Live(3);
    FireAt(HumanBone::Head);
    EXPECT_TRUE(mGuard->IsDead());
    EXPECT_EQ(counters[S::kShots], 2);
    EXPECT_EQ(counters[S::kHits], 1);
    EXPECT_EQ(counters[S::kHitStreak], 1);
    EXPECT_EQ(counters[S::kKills], 1);

    Heal();
    mGuard->mTeam = mPlayer->mTeam;
    DamageInfo damage;
    damage.mSource = mPlayer->GetObjectID();
    damage.mKind = kBulletDamage | kFatalDamage;
    damage.mPart = std::uint32_t(HumanBone::Head) | kCountedHit;
    mGuard->ApplyDamage(damage);
    EXPECT_EQ(counters[S::kHitStreak], 0);
    EXPECT_EQ(counters[S::kKills], 0);
    EXPECT_EQ(counters[S::kFriendlyKills], 1);
}

TEST_F(SimHumanDamageTest, OnlyOtherPlayersHearAPlayerCryOut)
{
    OzeStateMgr::Get()->SetState(OzeStateMgr::MakeState(OzeStateMgr::kTypePlaying, OzeStateMgr::kHost));
    TestListener heard({kMsgMultiplayerCry});
    Wound(*mPlayer, kBulletDamage); // players hear other sounds for their own wounds
    EXPECT_TRUE(heard.Take().empty());
    mPlayer->SetControlState(BFGameObject::kReplica); // a remote player
    Wound(*mPlayer, kBulletDamage);
    EXPECT_THAT(heard.Take(), ElementsAre(kMsgMultiplayerCry));
}

TEST_F(SimHumanDamageTest, ScriptsCanProtectOneUnitFromAnother)
{
    using I = SimInvincibility;
    mGuard->mRole.mPlatoon = 2;
    OzeSimulationMgr::Get()->AddInvincibility(I::GetRow(I::kPlatoon, I::kCompany),
                                              I::MakeKey(I::kPlatoon, 1, 2, 0),
                                              I::MakeKey(I::kCompany, 0, 0, 0));
    EXPECT_TRUE(mGuard->IgnoresDamageFrom(mPlayer->GetObjectID()));
    EXPECT_FALSE(mPlayer->IgnoresDamageFrom(mGuard->GetObjectID()));
    EXPECT_FALSE(mGuard->IgnoresDamageFrom(mGuard->GetObjectID()));
}

TEST_F(SimHumanDamageTest, PlayerDeathIsReportedOnceAndTheBodyStays)
{
    TestListener heard(
        {kMsgHumanKilled, kMsgPlayerHumanOut, kMsgPlayerHumanLost, kMsgRequestCameraView, kMsgLeaveWorld});
    Wound(*mPlayer, kBulletDamage | kFatalDamage);
    Wound(*mPlayer, kBulletDamage | kFatalDamage);
    EXPECT_THAT(heard.Take(),
                ElementsAre(kMsgHumanKilled, kMsgPlayerHumanOut, kMsgPlayerHumanLost, kMsgRequestCameraView));
    Wound(*mGuard, kFatalDamage);
    heard.Take();
    mPlayer->mHarm.mCorpseTime = mGuard->mHarm.mCorpseTime = 119.9f;
    mThings.Live(0.05f);
    EXPECT_THAT(heard.Take(), ElementsAre());
    mThings.Live(0.2f);
    EXPECT_THAT(heard.Take(), ElementsAre(kMsgLeaveWorld));
    EXPECT_FALSE(mGuard->IsInWorld());
    EXPECT_TRUE(mPlayer->IsInWorld());
}

TEST_F(SimHumanDamageTest, DeathReleasesACoverPoint)
{
    BFSimRoom& room = *mGuard->GetRoom();
    room.AddCoverPoint({});
    const BFSimCoverPoint& point = *room.GetCoverPoint(0);
    PostToLocalSlot(kMsgTakeCoverPoint, mGuard->GetObjectID(), room.GetID(), std::uint32_t(0));
    EXPECT_TRUE(point.mIsOccupied);
    Wound(*mGuard, kFatalDamage);
    EXPECT_FALSE(point.mIsOccupied);
}

TEST_F(SimHumanDamageTest, EffectsOfBlastsDependOnTypeDistanceAndView)
{
    struct Case {
        const char* name;
        BFVector3 centre; // the guard faces towards lower y
        ExplosionVisual visual;
        bool stuns, isDead, isWounded, isStunned;
    };
    using V = ExplosionVisual;
    const Case kCases[] = {
        {"near", {2.5f, 6, 1}, V::Grenade, false, true, true, false},
        {"further away", {2.5f, 3, 1}, V::Grenade, false, false, true, false},
        {"out of range", {9, 7, 1}, V::Grenade, false, false, false, false},
        {"behind the wall", {15, 7, 1}, V::Grenade, false, false, false, false},
        {"phosphorus does not wound", {2.5f, 3, 1}, V::WhitePhosphorous, false, false, false, false},
        {"flash before him", {2.5f, 3, 1.5f}, V::Flashbang, true, false, false, true},
        {"flash behind him", {2.5f, 11, 1.5f}, V::Flashbang, true, false, false, false},
        {"stunned from behind", {2.5f, 8, 1.5f}, V::StunGrenade, true, false, false, true},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        Heal();
        ExplosionData explosion;
        explosion.mVisualType = c.visual;
        explosion.mIsStunOnly = c.stuns;
        explosion.mKillRange = 2;
        explosion.mMaxRange = 6;
        explosion.mBaseDamageMin = explosion.mBaseDamageMax = 3;
        mGuard->ApplyBlastDamage(nullptr, mPlayer, c.centre, nullptr, {}, explosion, false);
        EXPECT_EQ(mGuard->IsDead(), c.isDead);
        EXPECT_EQ(mGuard->IsWounded(), c.isWounded);
        EXPECT_EQ(mGuard->mState.mControls.mIsStunned, c.isStunned);
    }
}

TEST_F(SimHumanDamageTest, BombKillsOnContactButNotThroughAWall)
{
    constexpr float kAlongWall = std::numbers::pi_v<float> / 2;
    TestThings::LoadItem<HandHeldItemFile>("c4.itm");
    const struct {
        const char* name;
        BFVector3 bomb, feet;
        bool isDead;
    } kCases[] = {
        {"his foot covers it", {5, 9, 0}, {5.1f, 9, 0.1f}, true},
        {"his fingers reach through the wall to it", {13.98f, 7, 0}, {14.12f, 7, 0.1f}, false},
    };
    for (const auto& [name, bomb, feet, isDead] : kCases) {
        SCOPED_TRACE(name);
        Heal();
        mGuard->RequestTeleport(feet, true, kAlongWall);
        mThings.Live(0.1f);
        PostToLocalSlot(kMsgTriggerPlacedObject, OzeSimulationMgr::PlaceItem("c4.itm", bomb, {}, -1, -1, -1),
                        -1);
        EXPECT_EQ(mGuard->IsDead(), isDead);
    }
}

TEST_F(SimHumanDamageTest, FlashOnlyBlindsPeopleLookingAtIt)
{
    constexpr float kDown = 1, kUp = -1;
    const BFVector3 feet = mGuard->GetFeetPosition() + BFVector3{0, -0.3f, 0.1f},
                    ahead = feet - BFVector3{0, 3, -1.5f};
    const struct {
        const char* name;
        float pitch;
        BFVector3 centre;
        bool isBlinded;
    } kCases[] = {{"at his feet", kDown, feet, true},
                  {"at his feet, he looks ahead", 0, feet, false},
                  {"before him", 0, ahead, true},
                  {"before him, he looks at the sky", kUp, ahead, false}};
    ExplosionData flash;
    flash.mVisualType = ExplosionVisual::Flashbang;
    flash.mIsStunOnly = true;
    flash.mKillRange = 1;
    flash.mMaxRange = 6;
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        Heal();
        mGuard->SetAimPitch(c.pitch);
        mThings.Live(0.1f);
        mGuard->ApplyBlastDamage(nullptr, mPlayer, c.centre, nullptr, {}, flash, false);
        EXPECT_EQ(mGuard->mState.mControls.mIsStunned, c.isBlinded);
    }
}

TEST_F(SimHumanDamageTest, ScopedShotsOfARemoteSniperAreFatal)
{
    constexpr std::uint8_t kGuest = 5;
    mPlayer->SetOwnerSlot(kGuest);
    mPlayer->SetControllerSlot(GetSlotOfMachine(kGuest));
    mPlayer->SetControlState(BFGameObject::kReplica);
    mPlayer->mRole.mPlayerClass = clsSniper;
    for (const bool isScoped : {false, true}) {
        Heal();
        PostToLocalSlot(kMsgScopeOverlay, mPlayer->GetObjectID(), isScoped);
        const BFVector3 muzzle = mPlayer->GetEyePoint();
        const BFVector3 leg =
            mGuard->GetPlace().TransformPoint(HumanTarget::GetBonePoint(HumanBone::LeftCalf, false));
        const BFVector3 direction = (leg - muzzle).GetNormalized();
        BFRayCastResult hit;
        ASSERT_TRUE(BFSimScene::Get()->CastRay({muzzle, direction}, hit, 10, mPlayer, kShotRay));
        mGuard->SendHitReport(mPlayer->GetObjectID(), 0, muzzle, direction, hit, false);
        EXPECT_TRUE(mGuard->IsWounded() || mGuard->IsDead());
        EXPECT_EQ(mGuard->IsDead(), isScoped);
    }
}

TEST_F(SimHumanDamageTest, BurningEnemyCriesOut)
{
    OzeAIMgr& ai = *OzeAIMgr::Create();
    ai.AddCompany(0, "Players");
    ai.AddCompany(1, "Guards");
    ai.AddPlatoon(1, 0, "Platoon");
    mGuard->mRole.mPlatoon = mGuard->mRole.mFireTeam = mGuard->mRole.mMember = 0;
    mGuard->mRole.mActorState = std::uint32_t(ActorSide::Terrorist);
    ai.AddFireTeam(1, 0, 0, "Team")->AddMember(0, "Guard", mGuard->GetObjectID())->AttachSimHuman();
    ExplosionData phosphorus;
    phosphorus.mVisualType = ExplosionVisual::WhitePhosphorous;
    phosphorus.mKillRange = phosphorus.mMaxRange = 3;
    struct {
        void Note(const BFGameMessage& message)
        {
            std::int32_t who = -1, cry = -1;
            message.Read(who, cry);
            heard.push_back(cry);
        }
        std::vector<std::int32_t> heard;
    } cries;
    OzeMessageMgr::Get()->RegisterHandler(kMsgEnemyVoiceCue,
                                          BFMemberCallback(&cries, &decltype(cries)::Note));
    mGuard->ApplyBlastDamage(nullptr, mPlayer, {2.5f, 6, 1}, nullptr, {}, phosphorus, false);
    EXPECT_TRUE(mGuard->IsDead());
    EXPECT_EQ(std::ranges::count(cries.heard, kCryOnFire), 1);
    OzeMessageMgr::Get()->UnregisterObject(&cries);
    OzeAIMgr::Destroy();
}

TEST_F(SimHumanDamageTest, DedicatedServersShowNoFlamesOnPeople)
{
    std::filesystem::remove_all("data/effects"); // holds no definitions
    std::filesystem::create_directory_symlink(GetProgramFolder() + "data/effects", "data/effects");
    SampleFolder::Scan();
    OzeEffectsMgr::Get()->ReloadDefinitions();
    const std::vector<ParticleEffect*>& effects =
        OzeEffectsMgr::Get()->GetEffects().GetActive<ParticleEffect>();
    for (const bool isServer : {true, false}) {
        BFGameStateMgr::Get()->SetFlags(BFGameStateMgr::kServer, isServer);
        Wound(*mGuard, kBurnDamage);
        EXPECT_EQ(effects.empty(), isServer);
    }
}

TEST_F(SimHumanDamageTest, StunMakesTheAimSwayForAWhile)
{
    mPlayer->mState.mLife.mIsLedByAI = false;
    mPlayer->mView.mIsScoped = false; // scopes sway, too
    const float& aim = mPlayer->mState.mControls.mAimYaw;
    PostToLocalSlot(kMsgSetStunned, mPlayer->GetObjectID(), true, BFClockMgr::Get()->GetTime(), 2.0f);
    float widest = 0;
    for (int i = 0; i < 10; ++i) {
        mThings.Live(0.1f);
        widest = std::max(widest, std::abs(aim - mPlayer->mView.mYaw));
    }
    EXPECT_GT(widest, 0.1f);
    mThings.Live(1.2f);
    EXPECT_FALSE(mPlayer->mState.mControls.mIsStunned);
    EXPECT_NEAR(aim, mPlayer->mView.mYaw, 1e-3f);
}

TEST_F(SimHumanDamageTest, GasSpreadsAndKillsNearItsCentre)
{
    VirusBombData gas;
    gas.mKillRadius = 2;
    gas.mEffectRadius = 6;
    gas.mWarningRadius = 8;
    gas.mSpreadTime = 2;
    gas.mDissipationTime = 1;
    SimHuman& other = *MakeHuman({2.5f, 10, 0}, 0, BFGameObject::kNoSlot);
    OzeSimulationMgr::ReleaseGas({2.5f, 5.5f, 0}, *mGuard->GetRoom(), gas, mPlayer->GetObjectID());
    mThings.Live(1);
    EXPECT_FALSE(mGuard->IsDead()) << "the cloud has only reached half its size";
    EXPECT_TRUE(mGuard->mState.mControls.mIsStunned);
    EXPECT_FALSE(other.mState.mControls.mIsStunned);
    mThings.Live(1);
    EXPECT_TRUE(mGuard->IsDead());
    EXPECT_TRUE(other.mState.mControls.mIsStunned);
    EXPECT_EQ(mPlayer->mHarm.mGas, HumanHarm::kDazingGas);
    EXPECT_FALSE(mPlayer->IsWounded());
}

} // namespace
