#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/objects/SimDestructible.h"
#include "code/simulation/objects/SimFluidContainer.h"
#include "code/simulation/objects/SimGlass.h"
#include "code/simulation/objects/SimTarget.h"
#include "code/simulation/objects/TestThings.h"

#include <gmock/gmock.h>

namespace {

TEST(SimGlass, BreaksAtTheFirstHit)
{
    TestThings things;
    const BFVector3 place = {5, 9, 1};
    auto* const pane = TestThings::Add<SimGlass>("yard_lid<glass>", "glassdata=3,10,20,30\n", place);
    ASSERT_TRUE(pane);
    EXPECT_THAT(pane->GetGlassData(), testing::ElementsAre(10, 20, 30));
    const auto findAt = [&] { return TestThings::FindHit({5, 9, 2}, {5, 9, 0.5f}); };
    EXPECT_EQ(findAt(), pane);
    BFRayCastResult hit;
    EXPECT_FALSE(BFSimScene::Get()->CastRay({{5, 9, 2}, {0, 0, -1}}, hit, 1.5f, nullptr, kLetsLooksThrough));
    EXPECT_FLOAT_EQ(pane->ApplyPenetration(4, 55, 1), 0.75f);
    pane->ApplyMinorHit(place, {0, 0, -1}, 1);
    EXPECT_TRUE(pane->IsDead());
    EXPECT_FLOAT_EQ(pane->ApplyPenetration(4, 55, 1), 1);
    OzeEffectsMgr::Get()->HitGlass(pane->GetObjectID(),
                                   {.point = place, .force = 100}); // removes the last shards
    pane->Update();
    EXPECT_FALSE(findAt());

    auto* const proof =
        TestThings::Add<SimGlass>("yard_proof<glass>", "penetrationType=bulletResistantGlass\n", place);
    proof->ApplyMinorHit(place, {0, 0, -1}, 1);
    EXPECT_FALSE(proof->IsDead());
}

TEST(SimGlass, ShardsSurviveALoadButNotARestart)
{
    TestThings things;
    auto* const pane = TestThings::Find<SimGlass>("yard_pane<glass>");
    ASSERT_TRUE(pane);
    pane->ApplyMinorHit(pane->GetBoundsCentre(), {1, 0, 0}, 1);
    ASSERT_TRUE(OzeEffectsMgr::Get()->IsGlassStanding(pane->GetObjectID()));
    const BFVector3 across = {0.5f, 0, 0};
    std::stringstream saved;
    pane->WriteBin(saved);
    pane->ReadBin(saved);
    EXPECT_EQ(TestThings::FindHit(pane->GetBoundsCentre() - across, pane->GetBoundsCentre() + across), pane)
        << "shards must block the ray after a load";
    TestThings::Restart();
    OzeEffectsMgr::Get()->HitGlass(pane->GetObjectID(), {.point = pane->GetBoundsCentre(), .force = 100});
    things.Live(0.1f);
    EXPECT_FALSE(pane->IsDead());
    EXPECT_TRUE(pane->IsInWorld());
}

TEST(SimFluidContainer, DrainsDownToItsHoles)
{
    TestThings things;
    const BFVector3 place = {5, 9, 1};
    auto* const can = TestThings::Add<SimFluidContainer>("yard_can<fluid>", "fluidtype=water\n", place);
    ASSERT_TRUE(can);
    EXPECT_EQ(can->GetFluid(), FluidPool::kWater);
    const float full = can->GetLevel();
    for (std::size_t i = 0; i < SimFluidContainer::kMostLeaks + 1; ++i) {
        can->AddLeak(place, {0, 1, 0});
    }
    EXPECT_EQ(can->CountLeaks(), SimFluidContainer::kMostLeaks);
    things.Live(1);
    EXPECT_EQ(can->CountLeaks(), 0u);
    EXPECT_LE(can->GetLevel(), place.z);
    things.Restart();
    EXPECT_FLOAT_EQ(can->GetLevel(), full);
}

TEST(SimTarget, FallsWhenHitAndCanBeRaisedAgain)
{
    TestThings things;
    auto* const board = TestThings::Find<SimTarget>("yard_board<target>");
    ASSERT_TRUE(board);
    const auto getTurn = [&] { return board->GetOrientation().ToEulerAngles().x; };
    DamageInfo shot;
    shot.mKind = kBulletDamage | kFatalDamage;
    for (int i = 0; i < 2; ++i) {
        PostToLocalSlot(kMsgRaiseTarget, board->GetObjectID());
        things.Live(0.6f);
        EXPECT_TRUE(board->IsRaised());
        EXPECT_NEAR(getTurn(), 1.5708f, 0.01f);
        board->ApplyDamage(shot);
        EXPECT_FALSE(board->IsRaised());
        things.Live(0.6f);
        EXPECT_NEAR(getTurn(), 0, 0.01f);
    }
    EXPECT_FALSE(board->IsDead());
}

TEST(SimDestructible, RollsOffAndBreaksOnTheGround)
{
    TestThings things;
    auto* const keg = TestThings::Find<SimDestructible>("yard_keg<havok>");
    ASSERT_TRUE(keg);
    things.Live(1);
    EXPECT_NEAR(keg->GetPosition().z, 1.05f, 0.03f) << "must stand still";
    ImpulseInfo push;
    push.mForce = 30;
    push.mDirection = {0, -1, 0};
    push.mPoint = keg->GetBoundsCentre();
    keg->ApplyImpulse(push);
    things.Live(3);
    EXPECT_TRUE(keg->IsDead());
    EXPECT_GT(OzeSimulationMgr::Get()->CountDebris(), 0u);
    things.Restart();
    things.Live(0.5f);
    EXPECT_FALSE(keg->IsDead());
    EXPECT_NEAR(BFVector3::Distance(keg->GetPosition(), {8.3f, 11.2f, 1.05f}), 0, 0.05f);
}

TEST(SimDestructible, KeepsTheMapsColoursOnlyInTheSun)
{
    TestThings things;
    auto* const keg = TestThings::Find<SimDestructible>("yard_keg<havok>");
    const auto hasItsColoursAt = [&](const BFVector3& place) {
        PhysBody& body = *keg->GetState().mBodies[0].mPieces[0].body;
        body.SetTransform({place, {}});
        body.Activate();
        things.Live(0.1f);
        keg->UpdateVisuals();
        return !keg->mNode->AsGroup()->FindFirstModel(true)->GetSubMesh(0)->mIsLitByLights;
    };
    EXPECT_TRUE(hasItsColoursAt({6.5f, 9.5f, 0.02f}));
    EXPECT_FALSE(hasItsColoursAt({11, 4, 0.02f}));
    EXPECT_TRUE(hasItsColoursAt({6.5f, 9.5f, 0.02f}));
}

TEST(SimDestructible, DoesNotBrightenOnItsWayIntoTheShade)
{
    TestThings things;
    auto* const keg = TestThings::Find<SimDestructible>("yard_keg<havok>");
    int shaded = 0;
    for (float x = 8; x < 12; x += 0.05f) {
        PhysBody& body = *keg->GetState().mBodies[0].mPieces[0].body;
        body.SetTransform({{x, 9.5f, 0.02f}, {}});
        body.Activate();
        things.Live(0.1f);
        keg->UpdateVisuals();
        if (keg->mNode->AsGroup()->FindFirstModel(true)->GetSubMesh(0)->mIsLitByLights) {
            ++shaded;
            EXPECT_LT(keg->mNode->GetPassEntries().back().light->mDiffuse.red, 1) << x;
        }
    }
    EXPECT_GT(shaded, 0);
}

TEST(SimDestructible, RemainsLieWhereTheyFellAfterALoad)
{
    TestThings things;
    auto* const pot = TestThings::Add<SimDestructible>(
        "yard_pot<havok>", "destroycatagory=light\nHavokDamageState=gas_bottle.pob\n", {5, 9, 2});
    DamageInfo shot;
    shot.mKind = kBulletDamage | kFatalDamage;
    pot->OnDamage(shot);
    const auto hasLightOfItsPlace = [pot] {
        pot->UpdateVisuals();
        return pot->mNode->AsGroup()->FindFirstModel(true)->GetSubMesh(0)->mIsLitByLights;
    };
    things.Live(4);
    const BFVector3 place = pot->GetPosition();
    EXPECT_LT(place.z, 0.5f);
    EXPECT_TRUE(hasLightOfItsPlace());
    std::stringstream saved;
    pot->WriteBin(saved);
    things.Restart();
    EXPECT_NEAR(pot->GetPosition().z, 2, 0.1f);
    EXPECT_FALSE(hasLightOfItsPlace()) << "must have the map's colours again";
    pot->ReadBin(saved);
    EXPECT_LT(BFVector3::Distance(
                  CollectPhysicsNodes(*pot->mNode->AsGroup()).front().group->GetWorld().position, place),
              0.1f);
}

} // namespace
