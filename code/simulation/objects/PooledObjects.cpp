#include "code/simulation/objects/PooledObjects.h"

#include "code/data/HandHeldItemFile.h"
#include "code/data/MissionFile.h"
#include "code/data/ProjectileFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimObjectPoolMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

std::uint8_t GetPoolSize(ItemClass kind) // 0: can't be placed
{
    switch (kind) {
    case ItemClass::C4:
    case ItemClass::Claymore:
    case ItemClass::ProximityMine:
    case ItemClass::LaserTripmine:
        return 2;
    case ItemClass::BreachingCharge:
        return 1;
    case ItemClass::LockFuser:
        return 3;
    default:
        return 0;
    }
}

std::int32_t CreateOne(std::uint16_t message, const BFString& file)
{
    const std::int32_t id = BFGameObjectMgr::Instance()->AllocateObjectIndex();
    SendMessageToTeamMask1(kPlayersTeam, message, file, id);
    return id;
}

void Fill(std::uint16_t poolMessage, std::uint16_t objectMessage, const BFString& file, std::uint8_t size)
{
    OzeDataMgr::Get()->ShareDataFile(file);
    SendMessageToTeamMask1(kPlayersTeam, poolMessage, size, file);
    for (int i = 0; i < size; ++i) {
        CreateOne(objectMessage, file);
    }
}

std::int32_t FindFree(const SimObjectPoolMgr::Pool* pool)
{
    const auto isFree = [](std::int32_t id) {
        const OzeSimController* const object = OzeSimulationMgr::Get()->GetSimObjectFromID(id);
        return object && object->HasFlag(OzeSimController::kOutOfWorld);
    };
    if (!pool) {
        return -1;
    }
    const auto place = std::ranges::find_if(*pool, isFree);
    return place == pool->end() ? -1 : *place;
}

} // namespace

void PooledObjects::PrecreatePooledProjectiles()
{
    constexpr std::uint8_t kSize = 2;
    if (IsAuthority(kPlayersTeam)) {
        for (const BFString& file : OzeDataMgr::Get()->GetKeys(ProjectileFile::kClassID)) {
            Fill(kMsgCreateProjectilePool, kMsgCreatePooledProjectile, file, kSize);
        }
    }
}

void PooledObjects::PrecreatePooledExplosives()
{
    if (!IsAuthority(kPlayersTeam)) {
        return;
    }
    const OzeDataMgr& data = *OzeDataMgr::Get();
    for (const BFString& file : data.GetKeys(HandHeldItemFile::kClassID)) {
        if (const std::uint8_t size = GetPoolSize(data.FindDataFile<HandHeldItemFile>(file)->mItemClass)) {
            Fill(kMsgCreateExplosivePool, kMsgCreatePooledExplosive, file, size);
        }
    }
}

// In a terrorist hunt, the player has chosen the enemies in the menus.
void PooledObjects::CreateSpawnPools(const SpawnPoolSet& pools)
{
    static constexpr std::array<const char*, 4> kHunted = {"TH_terrorist.cgs", "TH_terrorist.cgs",
                                                           "TH_merc.cgs", "TH_militia.cgs"};
    const bool isHunt =
        OzeStateMgr::Get()->mMissionKind == std::uint32_t(SinglePlayerMissionType::TerroristHunt);
    const std::uint32_t chosen = OzeRulesMgr::Get()->mChoice.mEnemies;
    for (SpawnPool pool : pools.GetPools()) {
        if (isHunt) {
            pool.mGameFile = kHunted[chosen < kHunted.size() ? chosen : 0];
        }
        SimObjectPoolMgr::Instance()->CreateSpawnPool(pool);
    }
}

std::int32_t PooledObjects::GetPooledProjectile(const BFString& file)
{
    const std::int32_t free = FindFree(SimObjectPoolMgr::Instance()->FindProjectilePool(file));
    return free >= 0 ? free : CreateOne(kMsgCreatePooledProjectile, file);
}

std::int32_t PooledObjects::GetPooledExplosive(const BFString& file)
{
    const std::int32_t free = FindFree(SimObjectPoolMgr::Instance()->FindExplosivePool(file));
    return free >= 0 ? free : CreateOne(kMsgCreatePooledExplosive, file);
}
