// Starts effects. Short and frequent ones come from pools, which are filled once.
#include "common/code/core/BFErrorRecord.h"
#include "common/code/effects/EffectManager.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/particles/ParticleColliders.h"
#include "common/code/scene/particles/ParticleForces.h"

namespace {

// Each form of particles has a pool for each of these numbers of particles.
constexpr std::array<std::uint32_t, 3> kPoolSizes = {16, 48, 96};
constexpr std::array<std::array<std::size_t, 3>, 4> kPoolCounts = {
    {{20, 27, 4}, {8, 2, 0}, {2, 0, 0}, {16, 4, 2}}};

struct ShatterPoolSize {
    std::uint32_t triangles;
    std::size_t count;
};
constexpr std::array kShatterPools = {ShatterPoolSize{96, 10}, ShatterPoolSize{288, 5}};

BFRef<BFParticleEmitter> MakeSpriteEmitter(std::uint32_t size, std::uint32_t form)
{
    auto emitter = BFRef<BFParticleEmitter>::Take(new BFParticleEmitter);
    emitter->mGeometryKind = BFParticleSettings::kSprites;
    emitter->AllocateParticles(size);
    const auto geometry = BFRef<BFParticleGeometry>::Take(new BFParticleGeometry(form));
    geometry->SetVertexCount(size);
    const auto mesh = BFRef<BFParticleMesh>::Take(new BFParticleMesh);
    mesh->AddSubMesh(geometry);
    emitter->AttachParticleMesh(mesh);
    return emitter;
}

// Returns a free effect, otherwise the oldest that may be replaced, otherwise null.
template <class Pool> auto* FindFree(const Pool& pool, bool takesAnyone)
{
    typename Pool::value_type::pointer taken = nullptr;
    for (const auto& effect : pool) {
        if (!effect->Has(BaseEffect::kActive)) {
            return effect.get();
        }
        if ((takesAnyone || effect->Has(BaseEffect::kIdle)) && effect->GetStartTime() >= 0 &&
            (!taken || effect->GetStartTime() < taken->GetStartTime())) {
            taken = effect.get();
        }
    }
    return taken;
}

void ReportType(const char* method, unsigned line, const char* kind, int type)
{
    BFErrorRecord(method, line) << "Invalid " << kind << " type request " << type << '\n';
}

} // namespace

void EffectManager::CreatePools()
{
    for (std::size_t form = 0; form < kPoolCounts.size(); ++form) {
        for (std::size_t size = 0; size < kPoolSizes.size(); ++size) {
            Pool<ParticleEffect>& pool = mParticlePools[form * kPoolSizes.size() + size];
            while (pool.size() < kPoolCounts[form][size]) {
                pool.push_back(std::make_unique<ParticleEffect>(
                    MakeSpriteEmitter(kPoolSizes[size], std::uint32_t(form))));
            }
        }
    }
    constexpr std::size_t kProjectiles = 10, kBillboards = 10;
    while (mProjectiles.size() < kProjectiles) {
        mProjectiles.push_back(std::make_unique<ProjectileEffect>());
    }
    for (const PictureType& type : GetPictureTypes(EffectDataKind::Billboard)) {
        if (!type.model || std::ranges::count(mBillboards, type.model.Get(), &PooledBillboard::model) > 0) {
            continue;
        }
        for (std::size_t i = 0; i < kBillboards; ++i) {
            const BFRef<BFGeometryNode> copy = type.model->Clone(BFGeometryNode::kShareAll);
            mBillboards.push_back(
                {std::make_unique<BillboardEffect>(BFRef<BFModelNode>(copy->AsModel())), type.model.Get()});
        }
    }
    for (std::size_t i = 0; i < kShatterPools.size(); ++i) {
        while (mShatterPools[i].size() < kShatterPools[i].count) {
            mShatterPools[i].push_back(std::make_unique<TriParticleEffect>(kShatterPools[i].triangles));
        }
    }
    CreateTrails();
}

BFParticleEmitter* EffectManager::GetPattern(const ParticleEffectData& definition) const
{
    const auto type = std::size_t(definition.mResourceIndex);
    return mParticleSystems[std::size_t(mParticleTypes[type].system)].emitter.Get();
}

// Limits the effects that scripts and other machines can ask for. Those of the map don't count.
template <class Effect> bool EffectManager::HasRoomForMore() const
{
    constexpr std::ptrdiff_t kMostOnDemand = 256;
    return std::ranges::count_if(GetActive<Effect>(), [](const Effect* effect) {
               return !effect->Has(BaseEffect::kKept);
           }) < kMostOnDemand;
}

ParticleEffect* EffectManager::AddParticleEffect(const ParticleRequest& request)
{
    if (request.mType < 0 || request.mType >= int(mParticleTypes.size())) {
        ReportType("EffectManager::AddParticleEffect", 2004, "particle", request.mType);
        return nullptr;
    }
    const auto index = std::uint32_t(mParticleTypes[std::size_t(request.mType)].definition);
    const ParticleEffectData& definition = mDatabase.GetAll<ParticleEffectData>()[index];
    BFParticleEmitter* const pattern = GetPattern(definition);
    if (!pattern) {
        return nullptr;
    }
    ParticleEffect* effect = nullptr;
    if (request.mIsPooled && pattern->GetParticleMesh() && !pattern->HasTrails()) {
        effect = TakeFromPool(definition, *pattern);
    } else if (HasRoomForMore<ParticleEffect>()) {
        effect = &GetList<ParticleEffect>().Add(MakeParticleEffect(*pattern));
    }
    if (effect) {
        Begin(*effect, definition, request);
    }
    return effect;
}

void EffectManager::Begin(ParticleEffect& effect, const ParticleEffectData& definition,
                          const ParticleRequest& request)
{
    BFParticleEmitter& emitter = effect.GetEmitter();
    if (definition.mHasWind) {
        emitter.AddForce(mWind);
    }
    if (definition.mHasPointForce) {
        emitter.AddForce(mGravity);
    }
    if (definition.mCollides && request.mPlace.room) {
        const auto collider = std::make_shared<ParticleColliderForce>();
        collider->mRestitution = definition.mElasticity;
        emitter.AddCollider(collider);
    }
    effect.mLightKind = ParticleEffect::LightKind(definition.mLightKind);
    effect.Begin(request);
    GetList<ParticleEffect>().Run(effect);
}

ParticleEffect* EffectManager::TakeFromPool(const ParticleEffectData& definition,
                                            const BFParticleEmitter& pattern)
{
    const std::uint32_t count = pattern.GetCapacity();
    const auto size = std::ranges::lower_bound(kPoolSizes, count);
    if (size == kPoolSizes.end()) {
        BFErrorRecord("EffectManager::AddParticleEffect", 2049)
            << "Particle effect [" << definition.mName << "] has too many particles [" << count
            << "] to use the particle effect pool\n";
        return nullptr;
    }
    if (pattern.mSpriteKind >= kPoolCounts.size()) {
        return nullptr;
    }
    const std::size_t pool = pattern.mSpriteKind * kPoolSizes.size() + std::size_t(size - kPoolSizes.begin());
    ParticleEffect* const taken = FindFree(mParticlePools[pool], false);
    if (taken) {
        Stop(*taken);
        TakePattern(*taken, pattern);
    }
    return taken;
}

void EffectManager::TakePattern(ParticleEffect& effect, const BFParticleEmitter& pattern)
{
    BFParticleEmitter& emitter = effect.GetEmitter();
    emitter.CopyParameters(pattern);
    emitter.GetParticleMesh()->GetSubMesh(0)->SetMaterial(
        pattern.GetParticleMesh()->GetSubMesh(0)->GetMaterial());
}

std::unique_ptr<ParticleEffect> EffectManager::MakeParticleEffect(BFParticleEmitter& pattern)
{
    const BFRef<BFXformObject> copy = pattern.CloneForTree();
    return std::make_unique<ParticleEffect>(static_cast<BFParticleEmitter*>(copy.Get()));
}

BillboardEffect* EffectManager::AddBillboardEffect(const BillboardRequest& request)
{
    const PictureType* const type = FindPictureType(EffectDataKind::Billboard, request.mType);
    if (!type) {
        ReportType("EffectManager::AddBillboardEffect", 2486, "billboard", request.mType);
        return nullptr;
    }
    const auto free = std::ranges::find_if(mBillboards, [&](const PooledBillboard& billboard) {
        return billboard.model == type->model.Get() && !billboard.effect->Has(BaseEffect::kActive);
    });
    if (free == mBillboards.end()) {
        return nullptr;
    }
    free->effect->Begin(request, type->frames);
    GetList<BillboardEffect>().Run(*free->effect);
    return free->effect.get();
}

ProjectileEffect* EffectManager::AddProjectileEffect(const ProjectileRequest& request)
{
    const PictureType* const type = FindPictureType(EffectDataKind::Projectile, request.mType);
    if (!type) {
        ReportType("EffectManager::AddProjectileEffect", 2564, "projectile", request.mType);
        return nullptr;
    }
    const auto isFree = [](const auto& effect) { return !effect->Has(BaseEffect::kActive); };
    const auto free = std::ranges::find_if(mProjectiles, isFree);
    if (free == mProjectiles.end()) {
        return nullptr;
    }
    (*free)->Begin(request, type->frames);
    GetList<ProjectileEffect>().Run(**free);
    return free->get();
}

template <class Effect, class Request>
Effect* EffectManager::AddOwn(const Request& request, const EffectFrames& frames)
{
    if (!HasRoomForMore<Effect>()) {
        return nullptr;
    }
    Effect& effect = GetList<Effect>().Add(std::make_unique<Effect>());
    effect.Begin(request, frames);
    GetList<Effect>().Run(effect);
    return &effect;
}

EffectProjection* EffectManager::AddEffectProjectionEffect(const ProjectionRequest& request)
{
    const PictureType* const type = FindPictureType(EffectDataKind::Projection, request.mType);
    if (!type) {
        ReportType("EffectManager::AddEffectProjectionEffect", 2656, "effect projection", request.mType);
    }
    return type ? AddOwn<EffectProjection>(request, type->frames) : nullptr;
}

LightHaloEffect* EffectManager::AddLightHaloEffect(const LightHaloRequest& request)
{
    const PictureType* const type = FindPictureType(EffectDataKind::LightHalo, request.mType);
    if (!type) {
        ReportType("EffectManager::AddLightHaloEffect", 2763, "light halo", request.mType);
    }
    return type ? AddOwn<LightHaloEffect>(request, type->frames) : nullptr;
}

TriParticleEffect* EffectManager::AddTriParticleEffect(const ShatterRequest& request)
{
    const std::uint32_t count = request.mModel->GetPart(0).GetFaceCount();
    TriParticleEffect* effect = nullptr;
    if (!request.mIsPooled) {
        effect = HasRoomForMore<TriParticleEffect>()
                     ? &GetList<TriParticleEffect>().Add(std::make_unique<TriParticleEffect>(count))
                     : nullptr;
    } else if (const auto size =
                   std::ranges::lower_bound(kShatterPools, count, {}, &ShatterPoolSize::triangles);
               size != kShatterPools.end()) {
        effect = FindFree(mShatterPools[std::size_t(size - kShatterPools.begin())], true);
    } else {
        BFErrorRecord("EffectManager::AddTriParticleEffect", 2833)
            << "Failed to create tri particle system... too many particles required.\n";
    }
    if (!effect) {
        return nullptr;
    }
    Stop(*effect);
    BFParticleEmitter& emitter = effect->GetEmitter();
    emitter.ClearForces();
    emitter.ClearColliders();
    if (request.mHasWind) {
        emitter.AddForce(mWind);
    }
    if (request.mHasPointForce) {
        emitter.AddForce(mGravity);
    }
    if (request.mCollides && request.mRoom) {
        // Without collisions, all pieces would sink into the ground at once.
        const auto world = std::make_shared<ParticleColliderForce>();
        world->mIsOptional = false;
        emitter.AddCollider(world);
    }
    if (request.mPush > 0) {
        const auto burst = std::make_shared<ParticleFieldForce>();
        burst->mShape = ParticleFieldForce::kSphere;
        burst->mFalloff = ParticleFieldForce::kNone;
        burst->mCentre = request.mHitPoint;
        burst->mDuration = 0.2f;
        burst->mStrength = request.mPush / burst->mDuration;
        emitter.AddForce(burst);
    }
    effect->Begin(request);
    GetList<TriParticleEffect>().Run(*effect);
    return effect;
}

void EffectManager::CreateTrails()
{
    constexpr std::size_t kCount = 2;
    constexpr std::uint32_t kParticles = 300;
    using S = BFParticleSettings;
    while (mTrails.size() < kCount) {
        const BFRef<BFParticleEmitter> emitter = MakeSpriteEmitter(kParticles, 0);
        emitter->mSourceType = S::kFromAngles;
        emitter->mShape = S::kAllRound;
        emitter->mSpeed = emitter->mSpeedVariation = 0.15f;
        emitter->mSize = 0.5f;
        emitter->mSizeVariation = 0.15f;
        emitter->mGrowTime = 0.3f;
        emitter->mSpinPeriod = 8;
        emitter->mSpinPeriodVariation = 1;
        emitter->mSpreadsAlongPath = true;
        emitter->mBirthColour = {0.9f, 0.9f, 0.9f, 0.6f};
        emitter->mMainColour = {0.85f, 0.85f, 0.85f, 0.4f};
        emitter->mDeathColour = {0.8f, 0.8f, 0.8f, 0};
        emitter->mColourCurve = emitter->mAlphaCurve = S::kStayBetween;
        emitter->mKeys = {S::Key{0.05f, 0.05f}, S::Key{0.3f, 0.3f}, S::Key{1, 1}};
        emitter->mTiming.loop = LoopMode::Loop;
        emitter->AddForce(mWind);
        emitter->GetParticleMesh()->GetSubMesh(0)->SetMaterial(
            EffectFrames("rocket_smoke.bfb", EffectFrames::kInSpace).GetAt(0));
        mTrails.push_back(std::make_unique<ParticleEffect>(emitter));
    }
}

ParticleEffect* EffectManager::AddTrail(BFXformObject& node, float speed)
{
    constexpr float kLength = 35 * 1.185f; // distance in which all particles spawn
    ParticleEffect* const trail = FindFree(mTrails, false);
    if (!trail || trail->Has(BaseEffect::kActive) || !(speed > 0)) {
        return nullptr;
    }
    BFParticleEmitter& emitter = trail->GetEmitter();
    emitter.mLifetime = emitter.mEmissionEnd = emitter.mTimeSpanEnd = kLength / speed;
    emitter.SetRange(0, emitter.mTimeSpanEnd);
    emitter.mTiming.loop = LoopMode::Loop;
    // The smoke stays behind, so it must not be culled with the node.
    emitter.mBoundsScale = speed / (emitter.mSpeed * (1 + emitter.mSpeedVariation));
    ParticleRequest request;
    request.mPlace.node = &node;
    request.mIsLooping = true;
    trail->Begin(request);
    trail->SetFlag(BaseEffect::kKept, true);
    GetList<ParticleEffect>().Run(*trail);
    return trail;
}

void EffectManager::CreatePersistentSlots(const ParticleEffectData& definition)
{
    BFParticleEmitter* const pattern = GetPattern(definition);
    mPersistentType = mDatabase.FindIndexOf(definition);
    for (Persistent& slot : mPersistent) {
        if (slot.effect) {
            Stop(*slot.effect); // a mission may restart while its smoke is in the air
        }
        slot = {pattern && pattern->GetParticleMesh() ? MakeParticleEffect(*pattern) : nullptr, -1};
    }
}

ParticleEffect* EffectManager::StartPersistentEffect(int key, const EffectPlace& place)
{
    Persistent* taken = nullptr;
    for (Persistent& slot : mPersistent) {
        if (!slot.effect) {
            return nullptr; // CreatePersistentSlots was not called
        }
        if (!slot.effect->Has(BaseEffect::kActive)) {
            taken = &slot;
            break;
        }
        if (slot.effect->GetStartTime() >= 0 &&
            (!taken || slot.effect->GetStartTime() < taken->effect->GetStartTime())) {
            taken = &slot;
        }
    }
    if (!taken) {
        return nullptr;
    }
    Stop(*taken->effect);
    taken->key = key;
    const ParticleEffectData& definition =
        mDatabase.GetAll<ParticleEffectData>()[std::uint32_t(mPersistentType)];
    TakePattern(*taken->effect, *GetPattern(definition));
    ParticleRequest request(definition);
    request.mPlace = place;
    Begin(*taken->effect, definition, request);
    taken->effect->SetFlag(BaseEffect::kIdle, false);
    return taken->effect.get();
}

ParticleEffect* EffectManager::FindPersistentEffect(int key) const
{
    const auto found = std::ranges::find_if(mPersistent, [key](const Persistent& slot) {
        return slot.key == key && slot.effect && slot.effect->Has(BaseEffect::kActive);
    });
    return found == mPersistent.end() ? nullptr : found->effect.get();
}

void EffectManager::StopPersistentEffect(int key)
{
    for (Persistent& slot : mPersistent) {
        if (slot.key == key && slot.effect) {
            Stop(*slot.effect);
            slot.key = -1;
        }
    }
}
