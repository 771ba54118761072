#include "common/code/effects/EffectManager.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFRandom.h"
#include "common/code/scene/loaders/POBLoader.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/particles/ParticleForces.h"

#include <fstream>

namespace {

// Each form of particles has pools for effects of these sizes.
constexpr std::array<std::uint32_t, 3> kPoolSizes = {16, 48, 96};
constexpr std::array<std::array<std::size_t, 3>, 4> kPoolCounts = {
    {{20, 27, 4}, {8, 2, 0}, {2, 0, 0}, {16, 4, 2}}};

std::unique_ptr<ParticleEffect> CreatePooledParticleEffect(std::uint32_t size, std::uint32_t form)
{
    auto emitter = BFRef<BFParticleEmitter>::Take(new BFParticleEmitter);
    emitter->mGeometryKind = BFParticleSettings::kSprites;
    emitter->AllocateParticles(size);
    const auto geometry = BFRef<BFParticleGeometry>::Take(new BFParticleGeometry(form));
    geometry->SetVertexCount(size);
    const auto mesh = BFRef<BFParticleMesh>::Take(new BFParticleMesh);
    mesh->AddSubMesh(geometry);
    mesh->SetSortedDraw(true, true);
    emitter->AttachParticleMesh(mesh);
    return std::make_unique<ParticleEffect>(emitter);
}

} // namespace

EffectManager::EffectManager() : mWind(std::make_shared<ParticleDirectionalForce>())
{
    mTypeMap.fill(-1);
    mWind->mIsShared = true;
    mWind->mDirection = {1, 0, 0};
}

EffectManager::~EffectManager() = default;

bool EffectManager::LoadEffectDatabase(const BFString& file)
{
    BFString path;
    if (!BFFileSystem::Get().FindFile(file, path)) {
        return false;
    }
    std::ifstream in(path.GetText(), std::ios::binary);
    if (!in) {
        return false;
    }
    mDatabase.Clear();
    mDatabase.ReadBin(in);
    for (CompositeEffectData& composite : mDatabase.GetAll<CompositeEffectData>()) {
        std::ranges::transform(composite.mTypes, composite.mTypes.begin(), EffectDB::FindType);
    }
    for (int type = 0; type < EffectDB::kTypeCount; ++type) {
        mTypeMap[std::size_t(type)] = mDatabase.FindCompositeForType(type);
    }
    return true;
}

int EffectManager::GetCompositeForType(int type) const
{
    return 0 <= type && type < EffectDB::kTypeCount ? mTypeMap[std::size_t(type)] : -1;
}

void EffectManager::BuildEffectTables()
{
    BFArray<CompositeEffectData>& composites = mDatabase.GetAll<CompositeEffectData>();
    for (std::uint32_t i = 0; i < composites.GetSize(); ++i) {
        composites[i].mResourceIndex = int(i);
        if (!composites[i].mTypes.IsEmpty()) {
            MarkDefinitionUsed(composites[i]);
        }
    }
    for (ParticleEffectData& definition : mDatabase.GetAll<ParticleEffectData>()) {
        if (definition.mIsShared) {
            PrepareDefinition(definition);
        }
    }
    CreateParticlePools();
}

void EffectManager::MarkDefinitionUsed(BaseEffectData& definition)
{
    definition.mIsShared = 1;
    if (auto* const composite = dynamic_cast<CompositeEffectData*>(&definition)) {
        for (const CompositeEffectPart& part : composite->mParts) {
            if (BaseEffectData* const found = mDatabase.FindPart(part)) {
                found->mIsShared = 1;
            }
        }
    }
}

void EffectManager::PrepareDefinition(BaseEffectData& definition)
{
    if (auto* const particles = dynamic_cast<ParticleEffectData*>(&definition)) {
        if (particles->mResourceIndex < 0) {
            particles->mResourceIndex = AddParticleType(*particles);
        }
    } else if (auto* const composite = dynamic_cast<CompositeEffectData*>(&definition)) {
        for (const CompositeEffectPart& part : composite->mParts) {
            if (BaseEffectData* const found = mDatabase.FindPart(part)) {
                PrepareDefinition(*found);
            }
        }
    }
}

int EffectManager::AddParticleType(const ParticleEffectData& definition)
{
    mParticleTypes.push_back({mDatabase.FindIndexOf(definition), AddParticleSystem(definition.mEmitter)});
    return int(mParticleTypes.size()) - 1;
}

int EffectManager::AddParticleSystem(const BFString& name)
{
    const auto known = std::ranges::find(mParticleSystems, name, &ParticleSystem::name);
    if (known != mParticleSystems.end()) {
        return int(known - mParticleSystems.begin());
    }
    ParticleSystem& system = mParticleSystems.emplace_back();
    system.name = name;
    system.model = POBLoader().Load(name, false, BFPerformanceType::Effect);
    system.emitter = system.model ? system.model->FindFirstEmitter(true) : nullptr;
    if (system.emitter && system.emitter->GetParticleMesh()) {
        system.emitter->GetParticleMesh()->SetSortedDraw(true, true);
    }
    return int(mParticleSystems.size()) - 1;
}

void EffectManager::MarkSharedResources()
{
    mSharedSystems = mParticleSystems.size();
    mSharedTypes = mParticleTypes.size();
}

void EffectManager::ReleaseLevel(bool keepResources)
{
    mParticleEffects.ClearAll(false);
    if (keepResources) {
        return;
    }
    mParticleSystems.resize(std::min(mParticleSystems.size(), mSharedSystems));
    mParticleTypes.resize(std::min(mParticleTypes.size(), mSharedTypes));
    for (ParticleEffectData& definition : mDatabase.GetAll<ParticleEffectData>()) {
        if (definition.mResourceIndex >= int(mSharedTypes)) {
            definition.mResourceIndex = -1;
        }
    }
}

void EffectManager::CreateParticlePools()
{
    for (std::size_t form = 0; form < kPoolCounts.size(); ++form) {
        for (std::size_t size = 0; size < kPoolSizes.size(); ++size) {
            Pool& pool = mParticlePools[form * kPoolSizes.size() + size];
            while (pool.size() < kPoolCounts[form][size]) {
                pool.push_back(CreatePooledParticleEffect(kPoolSizes[size], std::uint32_t(form)));
            }
        }
    }
}

ParticleEffect* EffectManager::AddParticleEffect(const ParticleRequest& request)
{
    if (request.mType < 0 || request.mType >= int(mParticleTypes.size())) {
        BFErrorRecord("EffectManager::AddParticleEffect", 2004)
            << "Invalid particle type request " << request.mType << '\n';
        return nullptr;
    }
    const ParticleType& type = mParticleTypes[std::size_t(request.mType)];
    const ParticleEffectData& definition =
        mDatabase.GetAll<ParticleEffectData>()[std::uint32_t(type.definition)];
    BFParticleEmitter* const pattern = mParticleSystems[std::size_t(type.system)].emitter.Get();
    if (!pattern) {
        return nullptr;
    }
    const bool fitsPools = pattern->GetParticleMesh() && !pattern->HasTrails();
    ParticleEffect* const effect =
        request.mIsPooled && fitsPools ? TakeFromPool(definition, *pattern) : MakeParticleEffect(*pattern);
    if (effect) {
        if (definition.mHasWind) {
            effect->GetEmitter().AddForce(mWind);
        }
        effect->Begin(request);
        mParticleEffects.Run(*effect);
    }
    return effect;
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
    const Pool& pool =
        mParticlePools[pattern.mSpriteKind * kPoolSizes.size() + std::size_t(size - kPoolSizes.begin())];
    ParticleEffect* taken = nullptr; // a free one, else the oldest
    for (const std::unique_ptr<ParticleEffect>& effect : pool) {
        if (!effect->Has(BaseEffect::kActive)) {
            taken = effect.get();
            break;
        }
        if (effect->Has(BaseEffect::kIdle) && effect->GetStartTime() >= 0 &&
            (!taken || effect->GetStartTime() < taken->GetStartTime())) {
            taken = effect.get();
        }
    }
    if (!taken) {
        return nullptr;
    }
    if (taken->Has(BaseEffect::kActive)) {
        mParticleEffects.Stop(*taken);
    }
    BFParticleEmitter& emitter = taken->GetEmitter();
    emitter.CopyParameters(pattern);
    emitter.GetParticleMesh()->GetSubMesh(0)->SetMaterial(
        pattern.GetParticleMesh()->GetSubMesh(0)->GetMaterial());
    return taken;
}

ParticleEffect* EffectManager::MakeParticleEffect(BFParticleEmitter& pattern)
{
    constexpr std::size_t kMostOnDemand = 256; // scripts and other machines may ask for any number
    if (mParticleEffects.GetOwnedCount() >= kMostOnDemand) {
        return nullptr;
    }
    const BFRef<BFXformObject> copy = pattern.CloneForTree();
    return &mParticleEffects.Add(
        std::make_unique<ParticleEffect>(static_cast<BFParticleEmitter*>(copy.Get())));
}

void EffectManager::Update(float time, const BFCamera* camera)
{
    UpdateWind();
    mParticleEffects.UpdateAll(camera, time);
}

void EffectManager::UpdateWind()
{
    constexpr float kStrongest = 0.05f, kTurn = 0.1f;
    BFRandom& random = BFRandom::GetShared();
    mWind->mStrength = random.GetFloatInRange(0, kStrongest);
    const float x = random.GetFloatInRange(-kTurn, kTurn);
    const BFVector3 direction = mWind->mDirection + BFVector3{x, random.GetFloatInRange(-kTurn, kTurn), 0};
    mWind->mDirection = direction.GetNormalized();
}

void EffectManager::Draw(BFCamera& camera)
{
    for (ParticleEffect* const effect : mParticleEffects.GetActive()) {
        effect->Draw(camera);
    }
}
