#include "code/effects/OzeEffectsMgr.h"

#include "code/data/ItemData.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/SimSounds.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFText.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

struct ExplosionEffect {
    ExplosionVisual visual;
    const char* name;
    bool bursts = false; // to one side, else up
};
constexpr ExplosionEffect kExplosions[] = {
    {ExplosionVisual::Grenade, "GrenadeFrag"},
    {ExplosionVisual::Missile, "GrenadeFrag"},
    {ExplosionVisual::Claymore, "Claymore", true},
    {ExplosionVisual::Flashbang, "GrenadeFlashbang"},
    {ExplosionVisual::BreachingCharge, "BreachingCharge", true},
    {ExplosionVisual::WhitePhosphorous, "GrenadeWP"},
    {ExplosionVisual::StunGrenade, "GrenadeStun"},
    {ExplosionVisual::MolotovCocktail, "GrenadeWP"},
    {ExplosionVisual::VirusGrenade, "GrenadeVirus"},
    {ExplosionVisual::C4, "C4"},
    {ExplosionVisual::LaserTripmine, "LaserTripmine", true},
};

bool StartsWith(std::string_view text, std::string_view word)
{
    return EqualsAnyCase(text.substr(0, word.size()), word);
}

// Up, for a thing that has been turned to face there.
BFVector3 GetUpward(const BFVector3& facing)
{
    if (facing.z == 0) {
        return OzeGameConstants::kUp; // half a turn may also end upside down
    }
    return BFQuaternion()
        .SetFromTwoVectors(OzeGameConstants::kForward, facing.GetNormalized())
        .Rotate(OzeGameConstants::kUp);
}

// "camerashake(10)(0.1)(1)(0.1)": how near, how far and how long it shakes, and the time of one swing.
void ShakeCamera(const BFString& text, const BFVector3& position)
{
    std::array<float, 4> values = {10, 0.1f, 1, 0.1f};
    std::string_view rest = text;
    for (float& value : values) {
        const std::size_t number = rest.find_first_of("0123456789.-");
        if (number == rest.npos) {
            break;
        }
        rest.remove_prefix(number);
        value = ParseFloat(rest);
        rest.remove_prefix(std::min(rest.find_first_of("(), "), rest.size()));
    }
    SimPlayerEyes::ShakeCameraNear(position, values[0], values[1], values[2], values[3]);
}

} // namespace

OzeEffectsMgr::~OzeEffectsMgr()
{
    if (OzeDisplayMgr* const display = OzeDisplayMgr::Get()) {
        display->SetSceneHooks({});
    }
}

int OzeEffectsMgr::InitHandlers()
{
    static constexpr BFHandlerRow<OzeEffectsMgr> kRows[] = {
        {kMsgExplosionEffect, &OzeEffectsMgr::HandleExplosionEffect},
        {kMsgImpactDecal, &OzeEffectsMgr::HandleImpactDecal},
        {kMsgPrepareEffects, &OzeEffectsMgr::HandlePrepareEffects},
        {kMsgSpawnNamedEffect, &OzeEffectsMgr::HandleSpawnNamedEffect},
    };
    return RegisterHandlers(*this, kRows);
}

int OzeEffectsMgr::InitFinish()
{
    if (mEffects.LoadEffectDatabase("effectdb.edb")) {
        mEffects.BuildEffectTables();
        for (const ExplosionEffect& explosion : kExplosions) {
            PrepareEffect(explosion.name);
        }
        mEffects.MarkSharedResources();
    }
    OzeDisplayMgr::Get()->SetSceneHooks({
        .update =
            [this](const BFCamera& camera) {
                constexpr float kMilliseconds = 1000;
                mEffects.Update(kMilliseconds * BFClockMgr::Get()->GetTime(), &camera);
            },
        .draw = [this](BFCamera& camera) { mEffects.Draw(camera); },
    });
    return 0;
}

void OzeEffectsMgr::Notify(std::int32_t what)
{
    BFRunnable::Notify(what);
    mEffects.ReleaseLevel(what != 0);
}

int OzeEffectsMgr::FindEffectIndex(const BFString& name)
{
    const int index = mEffects.GetDatabase().FindIndexByName<CompositeEffectData>(name);
    if (index < 0) {
        BFErrorRecord("OzeEffectsMgr::FindEffectIndex", 2485) << "General effect not found " << name << '\n';
    }
    return index;
}

void OzeEffectsMgr::PrepareEffect(const BFString& name)
{
    if (const int index = FindEffectIndex(name); index >= 0) {
        BaseEffectData& definition =
            mEffects.GetDatabase().GetAll<CompositeEffectData>()[std::uint32_t(index)];
        mEffects.MarkDefinitionUsed(definition);
        mEffects.PrepareDefinition(definition);
    }
}

int OzeEffectsMgr::SpawnComposite(const BFVector3& position, const BFVector3& direction, int composite)
{
    const BFArray<CompositeEffectData>& all = mEffects.GetDatabase().GetAll<CompositeEffectData>();
    if (composite < 0 || composite >= int(all.GetSize())) {
        return 0;
    }
    const BFArray<CompositeEffectPart>& parts = all[std::uint32_t(composite)].mParts;
    for (const CompositeEffectPart& part : parts) {
        const auto* const particles =
            dynamic_cast<ParticleEffectData*>(mEffects.GetDatabase().FindPart(part));
        if (particles && particles->mResourceIndex >= 0) {
            ParticleRequest request(*particles);
            request.mPosition = position;
            request.mDirection = direction;
            request.mIsPooled = true;
            mEffects.AddParticleEffect(request);
        }
    }
    return int(parts.GetSize());
}

void OzeEffectsMgr::SpawnEffect(BaseEffectData& definition, const BFString& text, const BFVector3& position,
                                const BFVector3& direction)
{
    if (const auto* const composite = dynamic_cast<const CompositeEffectData*>(&definition)) {
        for (const CompositeEffectPart& part : composite->mParts) {
            if (BaseEffectData* const found = mEffects.GetDatabase().FindPart(part)) {
                SpawnEffect(*found, "none", position + part.mOffset, direction);
            }
        }
    } else if (auto* const particles = dynamic_cast<ParticleEffectData*>(&definition)) {
        mEffects.PrepareDefinition(*particles);
        ParticleEffectData changed = *particles;
        SetParametersFromText(changed, text);
        ParticleRequest request(changed);
        request.mPosition = position;
        request.mDirection = direction;
        mEffects.AddParticleEffect(request);
    }
}

void OzeEffectsMgr::AddImpactDecal(const BFVector3& point, const BFVector3& normal, int material)
{
    constexpr float kRadius = 0.25f;
    if (!BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kAutoServe) &&
        !OzeDisplayMgr::Get()->GetCamera().IsSphereCulled({point, kRadius})) {
        SpawnComposite(point, normal, mEffects.GetCompositeForType(material));
    }
}

void OzeEffectsMgr::HandleExplosionEffect(const BFGameMessage& message)
{
    BFVector3 position, vector;
    std::uint8_t kind = 0, room = 0;
    bool noGround = false, onlyInAir = false;
    if (BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kAutoServe) ||
        !message.Read(position, vector, kind, room, noGround, onlyInAir)) {
        return;
    }
    const auto visual = ExplosionVisual(kind);
    const auto effect = std::ranges::find(kExplosions, visual, &ExplosionEffect::visual);
    const bool canBeAir = visual == ExplosionVisual::Grenade || visual == ExplosionVisual::Missile;
    if (effect == std::end(kExplosions)) {
        return;
    }
    PlayExplosionSound(visual, position);
    if (!canBeAir || !onlyInAir || noGround) {
        SpawnComposite(position, effect->bursts ? vector : BFVector3{0, 0, 1}, FindEffectIndex(effect->name));
    }
}

void OzeEffectsMgr::HandlePrepareEffects(const BFGameMessage& message)
{
    BFString name;
    for (std::size_t i = 1; message.Get(i, name); ++i) { // after their number
        if (BaseEffectData* const definition = mEffects.GetDatabase().FindByName(name)) {
            mEffects.PrepareDefinition(*definition);
        }
    }
}

void OzeEffectsMgr::HandleSpawnNamedEffect(const BFGameMessage& message)
{
    BFString name;
    BFVector3 position, direction;
    std::uint16_t roomID = 0;
    if (!message.Read(name, position, direction, roomID)) {
        return;
    }
    const std::string_view definitionName = name.View().substr(0, name.View().find(','));
    BFSimScene* const scene = BFSimScene::Get();
    BFSimRoom* const room = scene ? scene->GetRoomByID(roomID) : nullptr;
    if (BaseEffectData* const definition = mEffects.GetDatabase().FindByName(definitionName)) {
        if (!BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kAutoServe)) {
            SpawnEffect(*definition, name, position, GetUpward(direction));
        }
    } else if (StartsWith(name, "damage") && room) {
        OzeSimulationMgr::Get()->CreateGeneralExplosion(name, *room, position);
    } else if (StartsWith(name, "camerashake")) {
        ShakeCamera(name, position);
    }
}

void OzeEffectsMgr::HandleImpactDecal(const BFGameMessage& message)
{
    BFVector3 point, normal;
    std::uint32_t flags = 0; // the room, and above it the material
    if (message.Read(point, normal, flags)) {
        AddImpactDecal(point, normal, int(flags >> 8 & 0xFF));
    }
}
