#include "common/code/effects/EffectManager.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/particles/ParticleForces.h"

namespace {

const BFConsoleVariable kSmokeBlockScale("smokeBlockScale", &EffectManager::sSmokeBlockScale, "float");

} // namespace

template <class Call> void EffectManager::ForEachList(Call call)
{
    std::apply([&](auto&... lists) { (call(lists), ...); }, mEffects);
}

EffectManager::EffectManager()
    : mWind(std::make_shared<ParticleDirectionalForce>()), mGravity(std::make_shared<ParticlePointForce>())
{
    mTypeMap.fill(-1);
    mWind->mIsShared = mGravity->mIsShared = true;
    mWind->mDirection = {1, 0, 0};
    mGravity->mStrength = -OzeGameConstants::kGravity;
    mGravity->mDirection = -OzeGameConstants::kUp;
}

EffectManager::~EffectManager() = default;

void EffectManager::ReleaseLevel(bool keepResources)
{
    ForEachList([](auto& list) { list.ClearAll(false); });
    for (Persistent& slot : mPersistent) {
        slot = {};
    }
    if (!keepResources) {
        ReleaseResources();
    }
}

void EffectManager::Stop(BaseEffect& effect)
{
    ForEachList([&](auto& list) { list.StopIfThere(effect); });
}

static bool IsOn(const BaseEffect& effect, const BFXformObject& node)
{
    const BFXformObject* each = effect.GetNode();
    while (each && each != &node) {
        each = each->GetParent();
    }
    return each;
}

bool EffectManager::HasEffectsOn(const BFXformObject& node) const
{
    const auto hasAny = [&](const auto& list) {
        return std::ranges::any_of(list.GetActive(), [&](const auto* effect) { return IsOn(*effect, node); });
    };
    return std::apply([&](const auto&... lists) { return (hasAny(lists) || ...); }, mEffects);
}

bool EffectManager::TakeBackSaved(BFXformObject& node)
{
    constexpr float kReach = 0.05f;
    bool hasAny = false;
    for (ParticleEffect* const effect : GetActive<ParticleEffect>()) {
        if (effect->Has(BaseEffect::kSaved) && !effect->GetNode() &&
            BFVector3::Distance(effect->mPosition, node.GetWorld().position) < kReach) {
            effect->Follow(&node);
            effect->mPosition = {};
            hasAny = true;
        }
    }
    return hasAny;
}

void EffectManager::StopOn(const BFXformObject& node)
{
    ForEachList([&](auto& list) {
        const auto all = list.GetActive();
        for (auto* const effect : all) {
            if (IsOn(*effect, node)) {
                list.Stop(*effect);
            }
        }
    });
}

void EffectManager::SetNodeEffectsRoom(const BFXformObject& node, BFRoom& room)
{
    ForEachList([&](auto& list) {
        for (auto* const effect : list.GetActive()) {
            if (effect->GetRoom() && IsOn(*effect, node)) { // effects without a room are visible everywhere
                effect->SetRoom(&room);
            }
        }
    });
}

void EffectManager::LetRunOutOn(const BFXformObject& node, float time)
{
    for (ParticleEffect* const effect : GetActive<ParticleEffect>()) {
        if (IsOn(*effect, node)) {
            effect->LetRunOut(time);
        }
    }
}

void EffectManager::Update(float time, const BFCamera* camera)
{
    UpdateWind();
    ForEachList([&](auto& list) { list.UpdateAll(camera, time); });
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
    ForEachList([&]<class Effect>(const EffectList<Effect>& list) {
        if constexpr (!std::is_same_v<Effect, LightHaloEffect>) {
            for (Effect* const effect : list.GetActive()) {
                effect->Draw(camera);
            }
        }
    });
}

void EffectManager::DrawHalos(BFCamera& camera)
{
    for (LightHaloEffect* const halo : GetActive<LightHaloEffect>()) {
        halo->Draw(camera, mVisibilityTest);
    }
}

float EffectManager::GetObscurity(const BFVector3& from, const BFVector3& to, float threshold) const
{
    float sum = 0;
    for (const Persistent& slot : mPersistent) {
        if (!slot.effect || !slot.effect->Has(BaseEffect::kActive)) {
            continue;
        }
        const BFParticleEmitter& emitter = slot.effect->GetEmitter();
        const BFGeometry& pictures = *emitter.GetParticleMesh()->GetSubMesh(0);
        const std::span<const BFVector3> positions = pictures.Get<kPositions>(),
                                         spins = pictures.Get<kParticleSpins>();
        const std::span<const std::uint32_t> colours = pictures.Get<kPackedColours>();
        for (std::uint32_t i = 0; i < std::min<std::size_t>(emitter.GetAliveCount(), spins.size()); ++i) {
            const float size = spins[i].z;
            const float distance = PointSegmentDistanceSquared({from, to}, positions[i]);
            if (distance < size * size) {
                const float part = 1 - std::sqrt(distance) / size;
                sum += part * part * float(colours[i] >> 24) / 255 * sSmokeBlockScale;
                if (sum >= threshold) {
                    return sum;
                }
            }
        }
    }
    return sum;
}

// Saves the index of each definition in the database, as resource indices differ from one run to the next.
void EffectManager::WriteBin(std::ostream& out) const
{
    const auto write = [&](const auto& effects, const auto& getDefinition) {
        const auto isSaved = [](const BaseEffect* effect) { return effect->Has(BaseEffect::kSaved); };
        WriteBytes(out, std::uint32_t(std::ranges::count_if(effects, isSaved)));
        for (const auto* const effect : effects) {
            if (isSaved(effect)) {
                WriteBytes(out, getDefinition(*effect));
                effect->WriteBin(out);
            }
        }
    };
    write(GetActive<ParticleEffect>(), [this](const ParticleEffect& effect) {
        return std::uint32_t(mParticleTypes[std::size_t(effect.mType)].definition);
    });
    const BFArray<LightHaloEffectData>& halos = mDatabase.GetAll<LightHaloEffectData>();
    write(GetActive<LightHaloEffect>(), [&](const LightHaloEffect& effect) {
        return std::uint32_t(std::ranges::find(halos, effect.mType, &BaseEffectData::mResourceIndex) -
                             halos.begin());
    });
    WriteBytes(out, std::uint16_t(mPersistent.size()));
    for (const Persistent& slot : mPersistent) {
        const bool isActive = slot.effect && slot.effect->Has(BaseEffect::kActive);
        WriteBytes(out, isActive ? slot.key : -1);
        if (isActive) {
            slot.effect->WriteBin(out);
        }
    }
}

// Returns null and sets failbit if there is no such definition.
template <class Data> Data* EffectManager::ReadDefinition(std::istream& in)
{
    const auto index = ReadBytes<std::uint32_t>(in);
    BFArray<Data>& all = mDatabase.GetAll<Data>();
    if (!in || index >= all.GetSize()) {
        in.setstate(std::ios::failbit);
        return nullptr;
    }
    PrepareDefinition(all[index]);
    return &all[index];
}

void EffectManager::ReadBin(std::istream& in)
{
    constexpr std::uint32_t kSmallest = 40;     // no record is shorter
    const auto take = [&](BaseEffect* effect) { // null: too many effects, so reading can't go on
        if (effect) {
            effect->ReadBin(in);
        } else {
            in.setstate(std::ios::failbit);
        }
    };
    for (std::uint32_t i = ReadCount(in, kSmallest); in && i > 0; --i) {
        if (const auto* const definition = ReadDefinition<ParticleEffectData>(in)) {
            ParticleRequest request(*definition);
            request.mIsPooled = false;
            take(AddParticleEffect(request));
        }
    }
    for (std::uint32_t i = ReadCount(in, kSmallest); in && i > 0; --i) {
        if (const auto* const definition = ReadDefinition<LightHaloEffectData>(in)) {
            take(AddLightHaloEffect(LightHaloRequest(*definition)));
        }
    }
    for (auto i = ReadBytes<std::uint16_t>(in); in && i > 0; --i) {
        if (const auto key = ReadBytes<std::int32_t>(in); key != -1) {
            take(StartPersistentEffect(key, {}));
        }
    }
}
