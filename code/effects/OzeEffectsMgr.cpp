#include "code/effects/OzeEffectsMgr.h"

#include "code/data/ItemData.h"
#include "code/simulation/SimSounds.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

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
        PrepareEffect(name);
    }
}

void OzeEffectsMgr::HandleSpawnNamedEffect(const BFGameMessage& message)
{
    BFString name;
    BFVector3 position, direction;
    std::uint16_t room = 0;
    if (!BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kAutoServe) &&
        message.Read(name, position, direction, room)) {
        SpawnComposite(position, direction, FindEffectIndex(name));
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
