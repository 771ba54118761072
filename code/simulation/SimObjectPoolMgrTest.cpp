#include "code/simulation/SimObjectPoolMgr.h"

#include "code/simulation/SpawnPoolSet.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/TestThings.h"

namespace {

TEST(SimObjectPoolMgr, KeepsPeopleReadyAndTakesThemBack)
{
    const TestThings things;
    SimObjectPoolMgr& pools = *SimObjectPoolMgr::Instance();
    SpawnPool entry;
    entry.mName = "Reserve";
    entry.mModelFile = "e_guard_01.cms";
    entry.mGameFile = "guard.cgs";
    entry.mWeaponFile = "guard.wsf";
    entry.mSize = 2;
    pools.CreateSpawnPool(entry);
    EXPECT_FALSE(pools.FindPoolByName("reserve"));
    SimObjectPool* const pool = pools.FindPoolByName("Reserve");
    ASSERT_TRUE(pool);
    EXPECT_EQ(pool->CountFree(), 2u);

    const std::int32_t first = pool->TakeFree()->human;
    EXPECT_NE(pool->TakeFree()->human, first) << "they take turns";
    EXPECT_EQ(pool->TakeFree()->human, first);
    EXPECT_EQ(pools.FindAgentByObjectID(first)->mSimHumanId, first);
    const auto* const human = dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->GetSimObjectFromID(first));
    ASSERT_TRUE(human);
    EXPECT_FALSE(human->IsInWorld());
    EXPECT_TRUE(human->mInventory.GetWeapon(0));

    PostToLocalSlot(kMsgReuseHuman, first, "", BFVector3{2.5f, 6, 0}, 0.0f);
    EXPECT_TRUE(human->IsInWorld());
    PostToLocalSlot(kMsgReturnToPool, first);
    EXPECT_FALSE(human->IsInWorld());
}

} // namespace
