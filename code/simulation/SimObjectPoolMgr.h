#pragma once

#include "code/simulation/SimObjectPool.h"
#include "common/code/core/BFMap.h"
#include "common/code/core/BFString.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

class BFGameMessage;
class OzeSimController;
class SimHuman;
struct SpawnPool;

// Creates people, projectiles and charges before play begins and reuses them, so that throwing a grenade
// never waits for a model to load. The host's messages keep the pools the same on all machines.
class SimObjectPoolMgr : public BFRunnable, private BFSingleton<SimObjectPoolMgr> {
public:
    using Pool = std::vector<std::int32_t>; // object ids; those out of the world are free
    using Pools = BFMap<BFString, Pool>;    // keyed by the name of the data file

    static SimObjectPoolMgr* Instance() { return Create(); } // created on the first call
    static void TakeOut(const OzeSimController& object);     // all machines put it in its pool or delete it
    using BFSingleton::Destroy;
    ~SimObjectPoolMgr() override;

    const Pool* FindProjectilePool(const BFString& file) const { return Find(mProjectiles, file); }
    const Pool* FindExplosivePool(const BFString& file) const { return Find(mExplosives, file); }

    // In SimObjectPoolMgrPeople.cpp.
    void CreateSpawnPool(const SpawnPool& entry);
    SimObjectPool* FindPoolByName(const BFString& name);
    HumanAI* FindAgentByObjectID(std::int32_t human) const; // null if the person is in no pool

    void Update() override;
    void Notify(std::int32_t what) override; // the mission has ended: empties the pools
    const char* GetName() const override { return "SimObjectPool"; }
    std::uint16_t GetClassID() const override { return 56; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    int InitHandlers() override;

private:
    friend class BFSingleton<SimObjectPoolMgr>;
    SimObjectPoolMgr() = default;
    static const Pool* Find(const Pools& pools, const BFString& file);

    void HandleCreateProjectilePool(const BFGameMessage& message);
    void HandleCreateExplosivePool(const BFGameMessage& message);
    void HandleCreateProjectile(const BFGameMessage& message);
    void HandleCreateExplosive(const BFGameMessage& message);
    void HandleReturn(const BFGameMessage& message);
    void HandleReuse(const BFGameMessage& message);

    void HandleCreateSpawnPool(const BFGameMessage& message);
    void HandleAddPoolHuman(const BFGameMessage& message);
    void TakeBack(std::int32_t id);
    void TakeBack(const SimHuman& human);
    void ReadPeople(std::istream& in);
    void WritePeople(std::ostream& out) const;

    std::vector<SimObjectPool> mPeople;
    Pools mProjectiles, mExplosives;
    std::vector<std::int32_t> mReturned; // handled in the next update
};
