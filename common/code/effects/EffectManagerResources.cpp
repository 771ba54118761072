// The resources of definitions: emitters, textures and models. Shared ones stay from one mission to the next.
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/effects/EffectManager.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/loaders/POBLoader.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/view/BFSurface.h"
#include "platform/os/Files.h"

#include <fstream>

namespace {

const BFString& GetTexture(const BaseEffectData& definition)
{
    switch (definition.mKind) {
    case EffectDataKind::Billboard:
        return static_cast<const BillboardEffectData&>(definition).mTexture;
    case EffectDataKind::Decal:
        return static_cast<const DecalEffectData&>(definition).mTexture;
    case EffectDataKind::Projection:
        return static_cast<const EffectProjectionData&>(definition).mTexture;
    case EffectDataKind::LightHalo:
        return static_cast<const LightHaloEffectData&>(definition).mTexture;
    default:
        return static_cast<const ProjectileEffectData&>(definition).mTexture;
    }
}

} // namespace

bool EffectManager::LoadEffectDatabase(const BFString& file)
{
    BFString path;
    if (!BFFileSystem::Get().FindFile(file, path)) {
        return false;
    }
    std::ifstream in(FindRealPath(path.GetText()), std::ios::binary);
    if (!in) {
        return false;
    }
    ReleaseShared();
    mDatabase.Clear();
    mDatabase.ReadBin(in);
    if (!in) {
        BFErrorRecord("EffectManager::LoadEffectDatabase") << path << " is damaged\n";
    }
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

template <class Data> void EffectManager::PrepareShared()
{
    for (Data& definition : mDatabase.GetAll<Data>()) {
        if (definition.mIsShared) {
            PrepareDefinition(definition);
        }
    }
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
    PrepareShared<BillboardEffectData>();
    PrepareShared<DecalEffectData>();
    PrepareShared<EffectProjectionData>();
    PrepareShared<LightHaloEffectData>();
    PrepareShared<ParticleEffectData>();
    PrepareShared<ProjectileEffectData>();
    CreatePools();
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
    switch (definition.mKind) {
    case EffectDataKind::Composite:
        for (const CompositeEffectPart& part : static_cast<CompositeEffectData&>(definition).mParts) {
            if (BaseEffectData* const found = mDatabase.FindPart(part)) {
                PrepareDefinition(*found);
            }
        }
        break;
    case EffectDataKind::Particle:
        if (definition.mResourceIndex < 0) {
            definition.mResourceIndex = AddParticleType(static_cast<ParticleEffectData&>(definition));
        }
        break;
    case EffectDataKind::Billboard:
    case EffectDataKind::Decal:
    case EffectDataKind::Projection:
    case EffectDataKind::LightHalo:
    case EffectDataKind::Projectile:
        if (definition.mResourceIndex < 0) {
            definition.mResourceIndex = AddPictureType(definition);
        }
        break;
    default: // other kinds are never shown
        break;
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
    return int(mParticleSystems.size()) - 1;
}

int EffectManager::AddPictureType(const BaseEffectData& definition)
{
    const bool isOnSurface =
        definition.mKind == EffectDataKind::Decal || definition.mKind == EffectDataKind::Projection;
    PictureType type;
    type.frames = {GetTexture(definition), isOnSurface ? EffectFrames::kOnSurface : EffectFrames::kInSpace};
    if (definition.mKind == EffectDataKind::Billboard) {
        type.model = BFModelManager::Get().GetSharedModel(
            static_cast<const BillboardEffectData&>(definition).mModel, BFPerformanceType::Effect);
    }
    std::vector<PictureType>& types = GetPictureTypes(definition.mKind);
    types.push_back(std::move(type));
    return int(types.size()) - 1;
}

const EffectManager::PictureType* EffectManager::FindPictureType(EffectDataKind kind, int type) const
{
    const std::vector<PictureType>& types = mPictureTypes[std::size_t(kind)];
    return 0 <= type && type < int(types.size()) ? &types[std::size_t(type)] : nullptr;
}

const EffectFrames& EffectManager::GetFrames(const BaseEffectData& definition) const
{
    static const EffectFrames kNone;
    const PictureType* const type = FindPictureType(definition.mKind, definition.mResourceIndex);
    return type ? type->frames : kNone;
}

void EffectManager::MarkSharedResources()
{
    mSharedSystems = mParticleSystems.size();
    mSharedParticleTypes = mParticleTypes.size();
    std::ranges::transform(mPictureTypes, mSharedPictureTypes.begin(),
                           [](const std::vector<PictureType>& types) { return types.size(); });
}

template <class Data> void EffectManager::ForgetUnshared(std::size_t shared)
{
    for (Data& definition : mDatabase.GetAll<Data>()) {
        if (definition.mResourceIndex >= int(shared)) {
            definition.mResourceIndex = -1;
        }
    }
}

void EffectManager::ReleaseResources()
{
    const auto forget = [this]<class Data>(std::type_identity<Data>, EffectDataKind kind) {
        const auto index = std::size_t(kind);
        ForgetUnshared<Data>(mSharedPictureTypes[index]);
        mPictureTypes[index].resize(std::min(mPictureTypes[index].size(), mSharedPictureTypes[index]));
    };
    forget(std::type_identity<BillboardEffectData>(), EffectDataKind::Billboard);
    forget(std::type_identity<DecalEffectData>(), EffectDataKind::Decal);
    forget(std::type_identity<EffectProjectionData>(), EffectDataKind::Projection);
    forget(std::type_identity<LightHaloEffectData>(), EffectDataKind::LightHalo);
    forget(std::type_identity<ProjectileEffectData>(), EffectDataKind::Projectile);
    ForgetUnshared<ParticleEffectData>(mSharedParticleTypes);
    mParticleTypes.resize(std::min(mParticleTypes.size(), mSharedParticleTypes));
    mParticleSystems.resize(std::min(mParticleSystems.size(), mSharedSystems));
}

// Also empties the pools that were created from shared resources.
void EffectManager::ReleaseShared()
{
    mSharedSystems = mSharedParticleTypes = 0;
    mSharedPictureTypes.fill(0);
    ReleaseLevel(false);
    mBillboards.clear();
    mTrails.clear();
    mParticlePools = {}; // pooled effects keep the pictures of their last use
    mProjectiles.clear();
    mShatterPools = {};
}
