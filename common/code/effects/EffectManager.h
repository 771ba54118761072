#pragma once

#include "common/code/effects/EffectDB.h"
#include "common/code/effects/EffectList.h"
#include "common/code/effects/ParticleEffect.h"

class ParticleDirectionalForce;

// Runs effects from definitions. What a definition needs is loaded when it is prepared: at the start for what
// the game always uses, else when it is first asked for, until the mission ends.
class EffectManager {
public:
    EffectManager();
    ~EffectManager();
    EffectManager(const EffectManager&) = delete;

    bool LoadEffectDatabase(const BFString& file);       // false when there is none; nothing changes then
    void BuildEffectTables();                            // prepares what bullets make, and fills the pools
    void MarkDefinitionUsed(BaseEffectData& definition); // it stays prepared
    void PrepareDefinition(BaseEffectData& definition);
    void MarkSharedResources(); // what there is now stays from one mission to the next
    void ReleaseLevel(bool keepResources);

    EffectDB& GetDatabase() { return mDatabase; }
    int GetCompositeForType(int type) const; // what a bullet makes on this material; -1: nothing

    // Null when the pool is empty or there are too many already: nobody misses one more.
    ParticleEffect* AddParticleEffect(const ParticleRequest& request);
    void StopParticleEffect(ParticleEffect& effect) { mParticleEffects.Stop(effect); }
    const std::vector<ParticleEffect*>& GetParticleEffects() const { return mParticleEffects.GetActive(); }

    void Update(float time, const BFCamera* camera); // in milliseconds
    void Draw(BFCamera& camera);

private:
    struct ParticleSystem {
        BFString name;
        BFRef<BFGroupNode> model;
        BFRef<BFParticleEmitter> emitter; // a pattern; null when the file is missing or has none
    };
    struct ParticleType {
        int definition, system;
    };
    using Pool = std::vector<std::unique_ptr<ParticleEffect>>;

    int AddParticleSystem(const BFString& name);
    int AddParticleType(const ParticleEffectData& definition);
    void CreateParticlePools();
    ParticleEffect* TakeFromPool(const ParticleEffectData& definition, const BFParticleEmitter& pattern);
    ParticleEffect* MakeParticleEffect(BFParticleEmitter& pattern);
    void UpdateWind();

    EffectDB mDatabase;
    std::array<int, EffectDB::kTypeCount> mTypeMap; // material to composite
    std::vector<ParticleSystem> mParticleSystems;
    std::vector<ParticleType> mParticleTypes;
    std::size_t mSharedSystems = 0, mSharedTypes = 0; // the first ones
    std::array<Pool, 12> mParticlePools;              // by form, then by size
    EffectList<ParticleEffect> mParticleEffects;
    std::shared_ptr<ParticleDirectionalForce> mWind;
};
