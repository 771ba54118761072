#include "code/effects/EffectSpawner.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ServesOnly.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/particles/ParticleColliders.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr const char* kSmoke = "white_cloud26"; // opaque

// Always prepared, as SpawnComposite skips parts that are not.
constexpr const char* kAlwaysPrepared[] = {"GrenadeFrag",     "GrenadeWP",        "GrenadeStun",   "Claymore",
                                           "BreachingCharge", "GrenadeFlashbang", "GrenadeVirus",  "C4",
                                           "LaserTripmine",   "PhosphorousFlare", "Blood_Hit_Mist"};

std::string_view GetDefinitionName(std::string_view text)
{
    return text.substr(0, text.find(','));
}

} // namespace

void EffectSpawner::LoadDefinitions()
{
    if (mEffects.LoadEffectDatabase("effectdb.edb")) {
        mEffects.BuildEffectTables();
        for (const char* const name : kAlwaysPrepared) {
            PrepareAlways(name);
        }
        mEffects.MarkSharedResources();
    }
    mEffects.mVisibilityTest = [](const BFVector3& point) {
        const BFSimScene* const scene = BFSimScene::Get();
        return scene && scene->IsSegmentBlocked(SimPlayerEyes::GetPlayerViewPosition(), point) ? 1.0f : 0.0f;
    };
}

int EffectSpawner::FindEffectIndex(const BFString& name)
{
    const int index = mEffects.GetDatabase().FindIndexByName<CompositeEffectData>(name);
    if (index < 0) {
        BFErrorRecord("OzeEffectsMgr::FindEffectIndex", 2485) << "General effect not found " << name << '\n';
    }
    return index;
}

void EffectSpawner::PrepareAlways(const BFString& name)
{
    if (const int index = FindEffectIndex(name); index >= 0) {
        BaseEffectData& definition =
            mEffects.GetDatabase().GetAll<CompositeEffectData>()[std::uint32_t(index)];
        mEffects.MarkDefinitionUsed(definition);
        mEffects.PrepareDefinition(definition);
    }
}

BaseEffectData* EffectSpawner::FindDefinition(std::string_view text)
{
    BaseEffectData* const definition = mEffects.GetDatabase().FindByName(GetDefinitionName(text));
    if (definition) {
        mEffects.PrepareDefinition(*definition);
    }
    return definition;
}

ParticleEffect* EffectSpawner::CreateEffect(const ParticleRequest& request)
{
    constexpr float kAbove = 0.02f;
    ParticleEffect* const effect = mEffects.AddParticleEffect(request);
    if (effect && request.mPlace.room && !effect->IsSelfLit()) {
        const BFTransform place = effect->GetPlace();
        effect->SetColor(
            RoomLights::GetEffectLight(*request.mPlace.room, place.position + kAbove * place.rotation.r2));
    }
    return effect;
}

void EffectSpawner::SpawnEffect(BaseEffectData& definition, const BFString& text, const SpawnPlace& place,
                                const EffectLasting& lasting)
{
    if (ServesOnly()) {
        return;
    }
    const auto* const composite = dynamic_cast<const CompositeEffectData*>(&definition);
    if (!composite) {
        SpawnSimple(definition, text, place, lasting);
        return;
    }
    for (const CompositeEffectPart& part : composite->mParts) {
        if (BaseEffectData* const found = mEffects.GetDatabase().FindPart(part)) {
            SpawnPlace there = place;
            there.position += part.mOffset;
            SpawnSimple(*found, "none", there, lasting);
        }
    }
}

void EffectSpawner::SpawnSimple(BaseEffectData& definition, const BFString& text, const SpawnPlace& place,
                                const EffectLasting& lasting)
{
    mEffects.PrepareDefinition(definition);
    const BFMatrix3 rotation = place.orientation.ToMatrix3();
    const EffectPlace there = {place.position, rotation.r2, place.node, place.room};
    const auto change = [&text]<class Data>(const Data& source) {
        Data changed = source;
        SetParametersFromText(changed, text);
        return changed;
    };
    BaseEffect* effect = nullptr;
    bool isPooled = false;
    if (const auto* const particles = dynamic_cast<const ParticleEffectData*>(&definition)) {
        ParticleRequest request(change(*particles));
        request.mPlace = there;
        isPooled = request.mIsPooled;
        ParticleEffect* const created = CreateEffect(request);
        if (created && lasting.isKept) {
            created->Settle(); // must look as if it had always been running
        }
        effect = created;
    } else if (const auto* const billboard = dynamic_cast<const BillboardEffectData*>(&definition)) {
        BillboardRequest request(change(*billboard));
        request.mPlace = there;
        isPooled = true;
        effect = mEffects.AddBillboardEffect(request);
    } else if (const auto* const halo = dynamic_cast<const LightHaloEffectData*>(&definition)) {
        LightHaloRequest request(change(*halo));
        request.mPlace = there;
        request.mPlace.direction = halo->mIsOriented ? there.direction : BFVector3();
        effect = mEffects.AddLightHaloEffect(request);
    } else if (const auto* const projection = dynamic_cast<const EffectProjectionData*>(&definition)) {
        ProjectionRequest request(change(*projection));
        request.mPlace = there;
        effect = mEffects.AddEffectProjectionEffect(request);
    } else if (const auto* const decal = dynamic_cast<const DecalEffectData*>(&definition);
               decal && place.room && place.room->mSimRoom) {
        const DecalEffectData changed = change(*decal);
        OzeEffectsMgr::Get()->AddDefinitionDecal(place.position, rotation.r0, changed, *place.room->mSimRoom);
    }
    if (effect) {
        effect->SetFlag(BaseEffect::kEnabled, true);
        effect->SetFlag(BaseEffect::kKept, lasting.isKept);
        effect->SetFlag(BaseEffect::kSaved, lasting.isSaved && !isPooled);
    }
}

// Effects on a node also run on a dedicated server, as burning objects are removed once their effects end.
int EffectSpawner::SpawnComposite(const EffectPlace& place, int composite, bool isPooled)
{
    const BFArray<CompositeEffectData>& all = mEffects.GetDatabase().GetAll<CompositeEffectData>();
    if (composite < 0 || composite >= int(all.GetSize()) || (ServesOnly() && !place.node)) {
        return 0;
    }
    const BFArray<CompositeEffectPart>& parts = all[std::uint32_t(composite)].mParts;
    for (const CompositeEffectPart& part : parts) {
        BaseEffectData* const definition = mEffects.GetDatabase().FindPart(part);
        if (!definition || definition->mResourceIndex < 0) {
            continue;
        }
        EffectPlace there = place;
        there.position += part.mOffset;
        if (const auto* const particles = dynamic_cast<const ParticleEffectData*>(definition)) {
            ParticleRequest request(*particles);
            request.mPlace = there;
            request.mIsPooled = isPooled;
            CreateEffect(request);
        } else if (const auto* const billboard = dynamic_cast<const BillboardEffectData*>(definition)) {
            BillboardRequest request(*billboard);
            request.mPlace = there;
            mEffects.AddBillboardEffect(request);
        } else if (const auto* const decal = dynamic_cast<const DecalEffectData*>(definition);
                   decal && place.room && place.room->mSimRoom) {
            OzeEffectsMgr::Get()->AddDefinitionDecal(there.position, there.direction, *decal,
                                                     *place.room->mSimRoom);
        } else if (definition->mKind == EffectDataKind::LightHalo) {
            AddHalo(definition->mName.GetText(), there);
        }
    }
    return int(parts.GetSize());
}

void EffectSpawner::SpawnModelEffects(BFGroupNode& model, BFRoom* room, const EffectLasting& lasting,
                                      std::string_view prefix, bool follows)
{
    std::vector<BFHelperPoint*> points;
    model.CollectHelperPoints(prefix, points, true);
    for (const BFHelperPoint* const point : points) {
        const std::string_view text = point->name.View().substr(prefix.size());
        const BFXformObject& owner = point->owner ? *point->owner : model;
        const BFVector3 position = owner.GetWorld().TransformPoint(point->position);
        if (BaseEffectData* const definition = FindDefinition(text)) {
            SpawnPlace place = {position,
                                BFQuaternion::FromMatrix(owner.GetWorld().rotation) * point->orientation,
                                nullptr, room};
            if (follows) {
                place = {point->position, point->orientation, point->owner ? point->owner : &model, room};
            }
            SpawnEffect(*definition, text, place, lasting);
        } else if (text.starts_with("damage") && room && room->mSimRoom) {
            OzeSimulationMgr::Get()->CreateGeneralExplosion(text, *room->mSimRoom, position);
        } else if (text.starts_with("camerashake")) {
            PostToLocalSlot(kMsgSpawnNamedEffect, text, position, BFVector3(), std::uint16_t(0));
        }
    }
}

void EffectSpawner::PrepareModelEffects(BFGroupNode& model)
{
    std::vector<BFHelperPoint*> points;
    model.CollectAllHelperPoints(points, true);
    for (const BFHelperPoint* const point : points) {
        const std::string_view text = point->name; // the prefixes "[d]" and "[a]" say when the effect starts
        FindDefinition(text.starts_with('[') ? text.substr(std::min(text.find(']') + 1, text.size())) : text);
    }
}

void EffectSpawner::ShatterModel(BFGroupNode& model, BFRoom& room, const BFVector3& hitPoint, float push)
{
    const auto* const shown = dynamic_cast<const BFPolygonalModelBase*>(model.FindFirstModel(true));
    if (!shown || ServesOnly()) {
        return;
    }
    TriParticleEffect* const effect = mEffects.AddTriParticleEffect({.mModel = shown,
                                                                     .mPlace = shown->GetWorld(),
                                                                     .mRoom = &room,
                                                                     .mHasPointForce = true,
                                                                     .mCollides = true,
                                                                     .mHitPoint = hitPoint,
                                                                     .mPush = push});
    if (effect) { // lights all pieces evenly: baked shading would be wrong once they tumble
        BFGeometry& pieces = *effect->GetEmitter().GetTriParticleMesh()->GetSubMesh(0);
        BFColor light = RoomLights::GetEffectLight(room, shown->GetWorld().position);
        if (const BFPCPrimitive* const material = pieces.GetMaterial();
            material && material->Has(BFPCPrimitive::kHalvesColour)) {
            HalveColour(light);
        }
        std::ranges::fill(pieces.Get<kPackedColours>(), light.ToARGB());
        pieces.MarkChanged(kPackedColours);
    }
}

void EffectSpawner::SetUpMapEffects()
{
    const BFMapScene* const scene = BFMapScene::Get();
    ParticleColliderForce::SetParticleDetail(BFGameStateMgr::Get()->GetOptions()->mVideo.mParticleDetail);
    if (!scene || ServesOnly()) {
        return;
    }
    constexpr EffectLasting kOfMap = {.isKept = true};
    for (const std::unique_ptr<BFRoom>& room : scene->GetRooms()) {
        for (const BFHelperPoint& point : room->GetModel()->GetHelperPoints()) {
            if (BaseEffectData* const definition = FindDefinition(point.name)) {
                const BFTransform& frame = room->GetModel()->GetWorld();
                SpawnEffect(*definition, point.name,
                            {frame.TransformPoint(point.position),
                             BFQuaternion::FromMatrix(frame.rotation) * point.orientation, nullptr,
                             room.get()},
                            kOfMap);
            }
        }
    }
    for (const std::unique_ptr<Actor>& actor : scene->GetActors()) {
        if (!actor->mNode || !actor->mNode->IsGroup()) {
            continue;
        }
        if (actor->mFlags & Actor::kNotSimulated) {
            SpawnModelEffects(*actor->mNode->AsGroup(), actor->GetRoom(), kOfMap, {}, false);
        } else {
            PrepareModelEffects(*actor->mNode->AsGroup());
        }
    }
}

void EffectSpawner::AddImpactDecal(const BFVector3& point, const BFVector3& normal, int material,
                                   BFRoom* room)
{
    constexpr float kRadius = 0.25f;
    if (OzeDisplayMgr::Get()->MayBeSeen({point, kRadius})) {
        SpawnComposite({point, normal, nullptr, room}, mEffects.GetCompositeForType(material));
    }
}

void EffectSpawner::FireTracer(const BFVector3& from, const BFVector3& to)
{
    constexpr float kSpeed = 250;
    const auto* const tracer = dynamic_cast<const ProjectileEffectData*>(FindDefinition("tracer_type1"));
    if (tracer && !ServesOnly()) {
        mEffects.AddProjectileEffect({.mType = tracer->mResourceIndex,
                                      .mStart = from,
                                      .mEnd = to,
                                      .mColour = tracer->mColor,
                                      .mSpeed = kSpeed});
    }
}

void EffectSpawner::SpawnPuddleSplash(const BFVector3& point, const BFVector3& direction, BFRoom* room,
                                      bool isStrong)
{
    constexpr float kStronger = 1.5f;
    const auto* const splash = dynamic_cast<const ParticleEffectData*>(FindDefinition("puddle_splash"));
    if (splash && !ServesOnly()) {
        ParticleRequest request(*splash);
        request.mPlace = {point, direction, nullptr, room};
        request.mScale *= isStrong ? kStronger : 1;
        CreateEffect(request);
    }
}

void EffectSpawner::EjectMinigunShells(BFXformObject& node, const BFVector3& position, BFRoom* room)
{
    const auto* const shells = dynamic_cast<const ParticleEffectData*>(FindDefinition("minigun_shells"));
    if (shells && !ServesOnly()) {
        ParticleRequest request(*shells);
        request.mPlace = {position, {0, 0, 1}, &node, room};
        CreateEffect(request);
    }
}

void EffectSpawner::SpawnFlareEffect(BFXformObject& node, BFRoom* room)
{
    SpawnComposite({{}, OzeGameConstants::kUp, &node, room}, "PhosphorousFlare", false);
    for (ParticleEffect* const effect : mEffects.GetActive<ParticleEffect>()) {
        if (effect->GetNode() == &node) {
            effect->KeepOrientation(); // the flare burns upwards, however the node is turned
            effect->SetFlag(BaseEffect::kSaved, true);
        }
    }
}

void EffectSpawner::SpawnLockFuserEffect(BFXformObject& node, BFRoom* room)
{
    if (const BaseEffectData* const sparks = FindDefinition("Lock_fuser")) { // the lock sparks on both sides
        SpawnComposite({{}, OzeGameConstants::kForward, &node, room}, sparks->mResourceIndex);
        // The room on the other side is unknown.
        SpawnComposite({{}, -OzeGameConstants::kForward, &node, nullptr}, sparks->mResourceIndex);
    }
}

void EffectSpawner::SetUpSmoke()
{
    if (const auto* const smoke = dynamic_cast<const ParticleEffectData*>(FindDefinition(kSmoke))) {
        mEffects.CreatePersistentSlots(*smoke);
    }
}

void EffectSpawner::AddSmokeCloud(int key, const BFVector3& position, BFRoom* room)
{
    // Smoke belongs to no room, as it must also be visible from the next one.
    ParticleEffect* const cloud = mEffects.StartPersistentEffect(key, {position, OzeGameConstants::kUp});
    if (cloud && room && !cloud->IsSelfLit()) {
        cloud->SetColor(RoomLights::GetEffectLight(*room, position));
    }
}

bool EffectSpawner::MovePersistentEffect(int key, const BFVector3& position)
{
    ParticleEffect* const effect = mEffects.FindPersistentEffect(key);
    if (effect) {
        effect->SetPosition(position);
    }
    return effect;
}

LightHaloEffect* EffectSpawner::AddHalo(const char* name, const EffectPlace& place)
{
    const auto* const definition = dynamic_cast<const LightHaloEffectData*>(FindDefinition(name));
    if (!definition || ServesOnly()) {
        return nullptr;
    }
    LightHaloRequest request(*definition);
    request.mPlace = place;
    LightHaloEffect* const halo = mEffects.AddLightHaloEffect(request);
    if (halo) {
        halo->SetFlag(BaseEffect::kEnabled, true);
    }
    return halo;
}

void EffectSpawner::ShowLamp(BFXformObject& node, const BFVector3& position, const char* definition,
                             const std::optional<BFColor>& colour)
{
    const std::vector<LightHaloEffect*>& halos = mEffects.GetActive<LightHaloEffect>();
    const auto found = std::ranges::find(halos, &node, &BaseEffect::GetNode);
    LightHaloEffect* const lamp = found != halos.end() ? *found
                                  : colour             ? AddHalo(definition, {position, {}, &node})
                                                       : nullptr;
    if (lamp) {
        lamp->SetFlag(BaseEffect::kEnabled, colour.has_value());
        lamp->SetColor(colour.value_or(BFColor()));
    }
}
