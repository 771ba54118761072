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

// Runs effects from their definitions. Preparing a definition loads what it needs: at startup for shared
// definitions, otherwise on first use and until the mission ends.
class EffectManager {
public:
    EffectManager();
    ~EffectManager();
    EffectManager(const EffectManager&) = delete;

    bool LoadEffectDatabase(const BFString& file); // replaces the loaded one; false if the file is missing
    void BuildEffectTables();                      // prepares shared definitions and fills the pools
    void MarkDefinitionUsed(BaseEffectData& definition); // keeps it prepared from one mission to the next
    void PrepareDefinition(BaseEffectData& definition);
    void MarkSharedResources(); // keeps all resources loaded so far across missions
    void ReleaseLevel(bool keepResources);

    EffectDB& GetDatabase() { return mDatabase; }
    int GetCompositeForType(int type) const; // impact of a bullet on this material; -1: none
    const EffectFrames& GetFrames(const BaseEffectData& definition) const; // none if it is not prepared

    // Null if the pool is exhausted or too many effects run already.
    ParticleEffect* AddParticleEffect(const ParticleRequest& request);
    BillboardEffect* AddBillboardEffect(const BillboardRequest& request);
    ProjectileEffect* AddProjectileEffect(const ProjectileRequest& request);
    EffectProjection* AddEffectProjectionEffect(const ProjectionRequest& request);
    LightHaloEffect* AddLightHaloEffect(const LightHaloRequest& request);
    TriParticleEffect* AddTriParticleEffect(const ShatterRequest& request);
    // A smoke trail behind a node that flies at this speed. It follows the node until LetRunOut.
    ParticleEffect* AddTrail(BFXformObject& node, float speed);
    void Stop(BaseEffect& effect);

    // These cover all effects that follow the node or any node below it.
    bool HasEffectsOn(const BFXformObject& node) const;
    bool TakeBackSaved(BFXformObject& node); // reattaches effects from a saved game; false: there are none
    void StopOn(const BFXformObject& node);
    void SetNodeEffectsRoom(const BFXformObject& node, BFRoom& room); // call when the node changes rooms
    void LetRunOutOn(const BFXformObject& node, float time); // ends particles after a time in milliseconds

    // Four long-lasting effects of one kind, identified by keys.
    void CreatePersistentSlots(const ParticleEffectData& definition);
    ParticleEffect* StartPersistentEffect(int key, const EffectPlace& place); // may replace the oldest
    ParticleEffect* FindPersistentEffect(int key) const;
    void StopPersistentEffect(int key);
    // How much persistent effects obscure the line between two points. Stops adding up at the threshold.
    float GetObscurity(const BFVector3& from, const BFVector3& to, float threshold) const;

    template <class Effect> const std::vector<Effect*>& GetActive() const
    {
        return std::get<EffectList<Effect>>(mEffects).GetActive();
    }

    void Update(float time, const BFCamera* camera); // time in milliseconds
    void Draw(BFCamera& camera);
    void DrawHalos(BFCamera& camera);

    void WriteBin(std::ostream& out) const; // saved and persistent effects
    void ReadBin(std::istream& in);

    LightHaloEffect::VisibilityTest mVisibilityTest; // used by halos; may be empty

    inline static float sSmokeBlockScale = 0.03f; // how much the centre of a smoke particle hides

private:
    struct ParticleSystem {
        BFString name;
        BFRef<BFGroupNode> model;
        BFRef<BFParticleEmitter> emitter; // pattern to copy; null if the file is missing or has none
    };
    struct ParticleType {
        int definition, system;
    };
    struct PictureType { // used by all effects without particles
        EffectFrames frames;
        BFRef<BFModelNode> model; // billboards only
    };
    struct Persistent {
        std::unique_ptr<ParticleEffect> effect;
        int key = -1;
    };
    struct PooledBillboard {
        std::unique_ptr<BillboardEffect> effect;
        BFModelNode* model; // original of the effect's model
    };
    template <class Effect> using Pool = std::vector<std::unique_ptr<Effect>>;

    template <class Effect> EffectList<Effect>& GetList() { return std::get<EffectList<Effect>>(mEffects); }
    template <class Call> void ForEachList(Call call); // in drawing order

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
    std::size_t mSharedSystems = 0, mSharedParticleTypes = 0; // shared ones come first
    std::array<std::size_t, std::size_t(EffectDataKind::Composite)> mSharedPictureTypes{};

    std::array<Pool<ParticleEffect>, 12> mParticlePools; // by form, then by size
    Pool<ParticleEffect> mTrails;
    Pool<ProjectileEffect> mProjectiles;
    std::vector<PooledBillboard> mBillboards;
    std::array<Pool<TriParticleEffect>, 2> mShatterPools; // by size
    std::array<Persistent, 4> mPersistent;
    int mPersistentType = -1; // index of the definition for persistent effects

    std::tuple<EffectList<ParticleEffect>, EffectList<TriParticleEffect>, EffectList<BillboardEffect>,
               EffectList<ProjectileEffect>, EffectList<EffectProjection>, EffectList<LightHaloEffect>>
        mEffects;
    std::shared_ptr<ParticleDirectionalForce> mWind;
    std::shared_ptr<ParticlePointForce> mGravity;
};
