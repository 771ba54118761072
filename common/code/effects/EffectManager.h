#pragma once

#include "common/code/effects/BillboardEffect.h"
#include "common/code/effects/EffectDB.h"
#include "common/code/effects/EffectList.h"
#include "common/code/effects/EffectProjection.h"
#include "common/code/effects/LightHaloEffect.h"
#include "common/code/effects/ParticleEffect.h"
#include "common/code/effects/ProjectileEffect.h"
#include "common/code/effects/TriParticleEffect.h"

class ParticleDirectionalForce;
class ParticlePointForce;

// Runs effects from definitions. What a definition needs is loaded when it is prepared: at the start for what
// the game always uses, else when it is first asked for, until the mission ends.
class EffectManager {
public:
    EffectManager();
    ~EffectManager();
    EffectManager(const EffectManager&) = delete;

    bool LoadEffectDatabase(const BFString& file);       // in place of the last one; false when there is none
    void BuildEffectTables();                            // prepares what bullets make, and fills the pools
    void MarkDefinitionUsed(BaseEffectData& definition); // it stays prepared
    void PrepareDefinition(BaseEffectData& definition);
    void MarkSharedResources(); // what there is now stays from one mission to the next
    void ReleaseLevel(bool keepResources);

    EffectDB& GetDatabase() { return mDatabase; }
    int GetCompositeForType(int type) const; // what a bullet makes on this material; -1: nothing
    const EffectFrames& GetFrames(const BaseEffectData& definition) const; // of one that is prepared

    // Null when the pool is empty or there are too many already: nobody misses one more.
    ParticleEffect* AddParticleEffect(const ParticleRequest& request);
    BillboardEffect* AddBillboardEffect(const BillboardRequest& request);
    ProjectileEffect* AddProjectileEffect(const ProjectileRequest& request);
    EffectProjection* AddEffectProjectionEffect(const ProjectionRequest& request);
    LightHaloEffect* AddLightHaloEffect(const LightHaloRequest& request);
    TriParticleEffect* AddTriParticleEffect(const ShatterRequest& request);
    // Smoke behind something that flies so fast. It hangs on the node until LetRunOut.
    ParticleEffect* AddTrail(BFXformObject& node, float speed);
    void Stop(BaseEffect& effect);

    // Of all effects that hang on a node or on something below it.
    bool HasEffectsOn(const BFXformObject& node) const;
    bool TakeBackSaved(BFXformObject& node); // those that a saved game has left where it stands; any?
    void StopOn(const BFXformObject& node);
    void SetNodeEffectsRoom(const BFXformObject& node, BFRoom& room); // into which it has gone
    void LetRunOutOn(const BFXformObject& node, float time); // particles end after so many milliseconds

    // Four long effects of one kind, which are known by a key.
    void CreatePersistentSlots(const ParticleEffectData& definition);
    ParticleEffect* StartPersistentEffect(int key, const EffectPlace& place); // in place of the oldest
    ParticleEffect* FindPersistentEffect(int key) const;
    void StopPersistentEffect(int key);
    // What their pictures hide of the way from one point to the other, until it is as much as the threshold.
    float GetObscurity(const BFVector3& from, const BFVector3& to, float threshold) const;

    template <class Effect> const std::vector<Effect*>& GetActive() const
    {
        return std::get<EffectList<Effect>>(mEffects).GetActive();
    }

    void Update(float time, const BFCamera* camera); // in milliseconds
    void Draw(BFCamera& camera);
    void DrawHalos(BFCamera& camera);

    void WriteBin(std::ostream& out) const; // what outlives a saved game
    void ReadBin(std::istream& in);

    LightHaloEffect::VisibilityTest mVisibilityTest; // of halos; may be empty

    inline static float sSmokeBlockScale = 0.03f; // what one picture of smoke hides in its middle

private:
    struct ParticleSystem {
        BFString name;
        BFRef<BFGroupNode> model;
        BFRef<BFParticleEmitter> emitter; // a pattern; null when the file is missing or has none
    };
    struct ParticleType {
        int definition, system;
    };
    struct PictureType { // of the other kinds of effects
        EffectFrames frames;
        BFRef<BFModelNode> model; // of billboards
    };
    struct Persistent {
        std::unique_ptr<ParticleEffect> effect;
        int key = -1;
    };
    struct PooledBillboard {
        std::unique_ptr<BillboardEffect> effect;
        BFModelNode* model; // that it is a copy of
    };
    template <class Effect> using Pool = std::vector<std::unique_ptr<Effect>>;

    template <class Effect> EffectList<Effect>& GetList() { return std::get<EffectList<Effect>>(mEffects); }
    template <class Call> void ForEachList(Call call); // in the order in which they are drawn

    // Resources, in EffectManagerResources.cpp.
    template <class Data> void PrepareShared();
    template <class Data> void ForgetUnshared(std::size_t shared);
    void ReleaseResources();
    void ReleaseShared();
    int AddParticleSystem(const BFString& name);
    int AddParticleType(const ParticleEffectData& definition);
    int AddPictureType(const BaseEffectData& definition);
    std::vector<PictureType>& GetPictureTypes(EffectDataKind kind)
    {
        return mPictureTypes[std::size_t(kind)];
    }
    const PictureType* FindPictureType(EffectDataKind kind, int type) const; // null when there is none

    // Pools and requests, in EffectManagerPools.cpp.
    void CreatePools();
    void CreateTrails();
    BFParticleEmitter* GetPattern(const ParticleEffectData& definition) const; // or null
    ParticleEffect* TakeFromPool(const ParticleEffectData& definition, const BFParticleEmitter& pattern);
    static void TakePattern(ParticleEffect& effect, const BFParticleEmitter& pattern);
    static std::unique_ptr<ParticleEffect> MakeParticleEffect(BFParticleEmitter& pattern);
    void Begin(ParticleEffect& effect, const ParticleEffectData& definition, const ParticleRequest& request);
    template <class Effect> bool HasRoomForMore() const;
    template <class Effect, class Request> Effect* AddOwn(const Request& request, const EffectFrames& frames);

    void UpdateWind();
    template <class Data> Data* ReadDefinition(std::istream& in);

    EffectDB mDatabase;
    std::array<int, EffectDB::kTypeCount> mTypeMap; // material to composite
    std::vector<ParticleSystem> mParticleSystems;
    std::vector<ParticleType> mParticleTypes;
    std::array<std::vector<PictureType>, std::size_t(EffectDataKind::Composite)> mPictureTypes;
    std::size_t mSharedSystems = 0, mSharedParticleTypes = 0; // the first ones
    std::array<std::size_t, std::size_t(EffectDataKind::Composite)> mSharedPictureTypes{};

    std::array<Pool<ParticleEffect>, 12> mParticlePools; // by form, then by size
    Pool<ParticleEffect> mTrails;
    Pool<ProjectileEffect> mProjectiles;
    std::vector<PooledBillboard> mBillboards;
    std::array<Pool<TriParticleEffect>, 2> mShatterPools; // by size
    std::array<Persistent, 4> mPersistent;
    int mPersistentType = -1; // a definition

    std::tuple<EffectList<ParticleEffect>, EffectList<TriParticleEffect>, EffectList<BillboardEffect>,
               EffectList<ProjectileEffect>, EffectList<EffectProjection>, EffectList<LightHaloEffect>>
        mEffects;
    std::shared_ptr<ParticleDirectionalForce> mWind;
    std::shared_ptr<ParticlePointForce> mGravity;
};
