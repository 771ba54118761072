// Effects requested by messages: for explosions, missions and bullet hits.
#include "code/data/ItemData.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/sound/GameSounds.h"
#include "common/code/core/BFText.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ServesOnly.h"
#include "common/code/scene/particles/ParticleColliders.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

struct ExplosionEffect {
    ExplosionVisual visual;
    const char* name;
    float scorch = 0;    // width of the scorch mark
    bool bursts = false; // follows the explosion's direction; otherwise, it points upwards
};
constexpr ExplosionEffect kExplosions[] = {
    {ExplosionVisual::Grenade, "GrenadeFrag", 3},
    {ExplosionVisual::Missile, "GrenadeFrag", 3},
    {ExplosionVisual::Claymore, "Claymore", 3, true},
    {ExplosionVisual::Flashbang, "GrenadeFlashbang", 3},
    {ExplosionVisual::BreachingCharge, "BreachingCharge", 0, true},
    {ExplosionVisual::WhitePhosphorous, "GrenadeWP"},
    {ExplosionVisual::StunGrenade, "GrenadeStun"},
    {ExplosionVisual::MolotovCocktail, "GrenadeWP"},
    {ExplosionVisual::VirusGrenade, "GrenadeVirus"},
    {ExplosionVisual::C4, "C4", 3},
    {ExplosionVisual::LaserTripmine, "LaserTripmine", 2, true},
};

bool StartsWith(std::string_view text, std::string_view word)
{
    return EqualsAnyCase(text.substr(0, word.size()), word);
}

// The orientation of an upright object that faces in a direction.
BFQuaternion TurnTo(const BFVector3& direction)
{
    const float heading = std::atan2(direction.y, direction.x),
                rise = std::atan2(direction.z, std::hypot(direction.x, direction.y));
    return BFQuaternion().SetFromAxisAngle(OzeGameConstants::kUp, heading) *
           BFQuaternion().SetFromAxisAngle(OzeGameConstants::kRight, rise);
}

// "camerashake(10)(0.1)(1)(0.1)": radius, amplitude, duration and period.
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

void EffectSpawner::RegisterSpawnHandlers()
{
    static constexpr BFHandlerRow<EffectSpawner> kRows[] = {
        {kMsgExplosionEffect, &EffectSpawner::HandleExplosionEffect},
        {kMsgImpactDecal, &EffectSpawner::HandleImpactDecal},
        {kMsgPrepareEffects, &EffectSpawner::HandlePrepareEffects},
        {kMsgSpawnNamedEffect, &EffectSpawner::HandleSpawnNamedEffect},
        {kMsgSetParticleDetail, &EffectSpawner::HandleParticleDetail},
    };
    RegisterHandlers(*this, kRows);
}

void EffectSpawner::HandleExplosionEffect(const BFGameMessage& message)
{
    BFVector3 position, vector;
    std::uint8_t kind = 0, roomID = 0;
    bool noGround = false, onlyInAir = false;
    if (ServesOnly() || !message.Read(position, vector, kind, roomID, noGround, onlyInAir)) {
        return;
    }
    const auto visual = ExplosionVisual(kind);
    const auto effect = std::ranges::find(kExplosions, visual, &ExplosionEffect::visual);
    if (effect == std::end(kExplosions)) {
        return;
    }
    PlayExplosionSound(visual, position);
    const BFSimScene* const scene = BFSimScene::Get();
    const BFSimRoom* const room = scene ? scene->GetRoomByID(roomID) : nullptr;
    const bool canBeAir = visual == ExplosionVisual::Grenade || visual == ExplosionVisual::Missile;
    if (!canBeAir || !onlyInAir || noGround) {
        SpawnComposite({position, effect->bursts ? vector : OzeGameConstants::kUp, nullptr,
                        room ? room->mRoom : nullptr},
                       effect->name);
    }
    if (room && effect->scorch > 0) {
        constexpr float kOff = 0.05f; // charges touch the surface that they blacken, and face away from it
        ScorchRoom(position + kOff * (vector + OzeGameConstants::kUp), *room, effect->scorch);
    }
    if (room && visual == ExplosionVisual::Flashbang) {
        FlashRoom(position, *room->mRoom);
    }
}

// Leaves a scorch mark on all surfaces within its size.
void EffectSpawner::ScorchRoom(const BFVector3& position, const BFSimRoom& room, float size)
{
    if (const auto* const mark = dynamic_cast<const DecalEffectData*>(FindDefinition("scorch_mark1"))) {
        DecalEffectData changed = *mark;
        changed.mWidth = changed.mHeight = changed.mFarPlane = size;
        OzeEffectsMgr::Get()->AddDefinitionDecal(position, OzeGameConstants::kForward, changed, room);
    }
}

// Projects the glare of a flashbang onto the walls.
void EffectSpawner::FlashRoom(const BFVector3& position, BFRoom& room)
{
    constexpr float kSize = 10, kFar = 11, kTime = 300;
    if (const auto* const glare =
            dynamic_cast<const EffectProjectionData*>(FindDefinition("muzzle_projection"))) {
        ProjectionRequest request(*glare);
        request.mPlace = {position, OzeGameConstants::kForward, nullptr, &room};
        request.mWidth = request.mHeight = kSize;
        request.mFar = kFar;
        request.mLifetime = kTime;
        mEffects.AddEffectProjectionEffect(request);
    }
}

void EffectSpawner::HandlePrepareEffects(const BFGameMessage& message)
{
    BFString name;
    for (std::size_t i = 1; message.Get(i, name); ++i) { // the first value is the number of names
        FindDefinition(name);
    }
}

void EffectSpawner::HandleSpawnNamedEffect(const BFGameMessage& message)
{
    BFString name;
    BFVector3 position, direction;
    std::uint16_t roomID = 0;
    if (!message.Read(name, position, direction, roomID)) {
        return;
    }
    BFSimScene* const scene = BFSimScene::Get();
    BFSimRoom* const room = scene ? scene->GetRoomByID(roomID) : nullptr;
    if (BaseEffectData* const definition = FindDefinition(name)) {
        SpawnEffect(*definition, name, {position, TurnTo(direction), nullptr, room ? room->mRoom : nullptr},
                    {.isSaved = true});
    } else if (StartsWith(name, "damage") && room) {
        OzeSimulationMgr::Get()->CreateGeneralExplosion(name, *room, position);
    } else if (StartsWith(name, "camerashake")) {
        ShakeCamera(name, position);
    }
}

void EffectSpawner::HandleImpactDecal(const BFGameMessage& message)
{
    BFVector3 point, normal;
    std::uint32_t flags = 0;
    if (ServesOnly() || !message.Read(point, normal, flags) || normal.IsZero()) {
        return;
    }
    const BFSimScene* const scene = BFSimScene::Get();
    const BFSimRoom* const room = scene ? scene->GetRoomByID(flags & 0xFF) : nullptr;
    const std::uint32_t material = flags >> 8 & 0xFF;
    AddImpactDecal(point, normal, int(material), room ? room->mRoom : nullptr);
    if (room && flags & SimShots::kHasSurface) {
        OzeEffectsMgr::Get()->AddWorldBulletHole(point, normal, material, *room, flags & SimShots::kIsThin);
    }
}

void EffectSpawner::HandleParticleDetail(const BFGameMessage& message)
{
    if (std::int32_t level = 0; message.Read(level)) {
        ParticleColliderForce::SetParticleDetail(level);
    }
}
