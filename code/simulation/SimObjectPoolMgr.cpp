#include "code/simulation/SimObjectPoolMgr.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SimProjectile.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

constexpr std::uint16_t kNoRoom = 0xFFFF;

void CreatePool(const BFGameMessage& message, SimObjectPoolMgr::Pools& pools)
{
    std::uint8_t size = 0;
    BFString file;
    if (message.Read(size, file)) {
        SimObjectPoolMgr::Pool pool;
        pool.reserve(size);
        pools.Insert(file, std::move(pool));
    }
}

// Creates the object outside the world.
void CreateObject(const BFGameMessage& message, SimObjectPoolMgr::Pools& pools, std::uint16_t classID)
{
    BFString file;
    std::int32_t id = -1;
    if (!message.Read(file, id)) {
        return;
    }
    if (pools.FindByName(file) == pools.End()) { // no pool was created for this file
        pools.Insert(file, {});
    }
    const auto pool = pools.FindByName(file);
    const bool isProjectile = classID == SimProjectile::kClassID;
    const BFString name = BFString(isProjectile ? "Projectile" : "Explosive") + std::to_string(id);
    const BFRef<BFGameMessage> setup =
        isProjectile ? BFGameMessage::Create(kMsgProjectileSetup, name, file, BFVector3(), BFVector3(), 0.0f,
                                             -1, kNoRoom, true)
                     : BFGameMessage::Create(kMsgExplosiveSetup, name, file, BFVector3(), BFQuaternion(),
                                             0.0f, -1, -1, -1.0f, true);
    PostMessageToTeamMask0(kPlayersTeam, kMsgCreateGameObject, classID, id, std::int8_t(0),
                           BFGameObject::kNoSlot, setup);
    if (BFGameObjectMgr::Instance()->IsObjectIndexActive(id)) {
        pool->second.push_back(id);
    }
}

void WritePools(std::ostream& out, const SimObjectPoolMgr::Pools& pools)
{
    WriteBytes(out, std::int32_t(pools.GetCount()));
    for (const auto& [file, pool] : pools) {
        file.WriteBin(out);
        WriteBytes(out, std::int32_t(pool.size()));
        for (const std::int32_t id : pool) {
            WriteBytes(out, id);
        }
    }
}

void ReadPools(std::istream& in, SimObjectPoolMgr::Pools& pools)
{
    constexpr std::size_t kSmallestPool = 8;
    pools.Clear();
    for (std::uint32_t count = ReadCount(in, kSmallestPool); count > 0; --count) {
        BFString file;
        file.ReadBin(in);
        SimObjectPoolMgr::Pool pool(ReadCount(in, sizeof(std::int32_t)));
        for (std::int32_t& id : pool) {
            ReadBytes(in, id);
        }
        pools.Insert(file, std::move(pool));
    }
}

} // namespace

SimObjectPoolMgr::~SimObjectPoolMgr()
{
    if (OzeMessageMgr::Get()) {
        OzeMessageMgr::Get()->UnregisterObject(this);
    }
}

int SimObjectPoolMgr::InitHandlers()
{
    using M = SimObjectPoolMgr;
    static constexpr BFHandlerRow<M> kRows[] = {
        {kMsgCreateSpawnPool, &M::HandleCreateSpawnPool},
        {kMsgAddPoolHuman, &M::HandleAddPoolHuman},
        {kMsgCreateProjectilePool, &M::HandleCreateProjectilePool},
        {kMsgCreateExplosivePool, &M::HandleCreateExplosivePool},
        {kMsgCreatePooledProjectile, &M::HandleCreateProjectile},
        {kMsgCreatePooledExplosive, &M::HandleCreateExplosive},
        {kMsgReturnToPool, &M::HandleReturn},
        {kMsgLaunchProjectile, &M::HandleReuse, 1}, // before the projectile itself
        {kMsgPlaceExplosive, &M::HandleReuse, 1},
    };
    return RegisterHandlers(*this, kRows);
}

const SimObjectPoolMgr::Pool* SimObjectPoolMgr::Find(const Pools& pools, const BFString& file)
{
    const auto pool = pools.FindByName(file);
    return pool == pools.End() ? nullptr : &pool->second;
}

void SimObjectPoolMgr::HandleCreateProjectilePool(const BFGameMessage& message)
{
    CreatePool(message, mProjectiles);
}

void SimObjectPoolMgr::HandleCreateExplosivePool(const BFGameMessage& message)
{
    CreatePool(message, mExplosives);
}

void SimObjectPoolMgr::HandleCreateProjectile(const BFGameMessage& message)
{
    CreateObject(message, mProjectiles, SimProjectile::kClassID);
}

void SimObjectPoolMgr::HandleCreateExplosive(const BFGameMessage& message)
{
    CreateObject(message, mExplosives, SimExplosive::kClassID);
}

void SimObjectPoolMgr::TakeOut(const OzeSimController& object)
{
    const bool isPooled = object.HasFlag(OzeSimController::kFromPool);
    if (BFGameObjectMgr::Instance()->IsObjectIndexActive(object.GetObjectID())) {
        SendMessageToTeamMask1(kPlayersTeam, isPooled ? kMsgReturnToPool : kMsgDeleteGameObject,
                               object.GetObjectID());
    }
}

void SimObjectPoolMgr::HandleReturn(const BFGameMessage& message)
{
    std::int32_t id = -1;
    if (!message.Read(id)) {
        return;
    }
    const auto* const human = BFGameObjectMgr::Find<SimHuman>(id);
    if (human && !BFGameStateMgr::Get()->mIsLoading) {
        TakeBack(*human);
    } else { // saved games restore people before their pools and teams
        mReturned.push_back(id);
    }
}

// If the host reuses an object at once, clients may hear of its return and of its next use in the same frame.
void SimObjectPoolMgr::HandleReuse(const BFGameMessage& message)
{
    std::int32_t id = -1;
    if (message.Get(0, id) && std::erase(mReturned, id) > 0) {
        TakeBack(id);
    }
}

void SimObjectPoolMgr::TakeBack(std::int32_t id)
{
    const OzeSimController* const object = OzeSimulationMgr::Get()->GetSimObjectFromID(id);
    if (const auto* const human = BFGameObjectMgr::Find<SimHuman>(id)) {
        if (!human->IsInWorld()) { // people briefly leave the world while a game is loaded
            TakeBack(*human);
        }
    } else if (object && !object->HasFlag(OzeSimController::kOutOfWorld)) {
        PostMessageToTeamMask0(kPlayersTeam, kMsgLeaveWorld, id);
    }
}

void SimObjectPoolMgr::Update()
{
    BFRunnable::Update();
    for (const std::int32_t id : std::exchange(mReturned, {})) {
        TakeBack(id);
    }
}

void SimObjectPoolMgr::Notify(std::int32_t what)
{
    BFRunnable::Notify(what);
    mPeople.clear();
    mProjectiles.Clear();
    mExplosives.Clear();
    mReturned.clear();
}

void SimObjectPoolMgr::WriteBin(std::ostream& out) const
{
    WritePeople(out);
    WritePools(out, mProjectiles);
    WritePools(out, mExplosives);
}

void SimObjectPoolMgr::ReadBin(std::istream& in)
{
    ReadPeople(in);
    ReadPools(in, mProjectiles);
    ReadPools(in, mExplosives);
}
