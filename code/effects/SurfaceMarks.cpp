#include "code/effects/SurfaceMarks.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/ServesOnly.h"
#include "common/code/scene/view/BFSurface.h"
#include "common/code/simcore/BFSimRoom.h"

namespace {

BFColor GetLight(const BFSimRoom* room, const BFVector3& point, const BFVector3& normal)
{
    constexpr float kAbove = 0.02f;
    return room && room->mRoom ? RoomLights::GetEffectLight(*room->mRoom, point + kAbove * normal)
                               : BFColor();
}

} // namespace

void SurfaceMarks::SetUpMarks()
{
    mDecals = std::make_unique<DecalManager>(
        std::uint32_t(BFGameStateMgr::Get()->GetOptions()->mVideo.mMaxBulletHoles));
    mDecals->mLighting = [](const BFRoom& room, BFXformObject& hole, const BFVector3& point) {
        bool isShaded = false;
        RoomLights::SelectObjectLights(room, {hole, point, 2}, isShaded);
    };
}

DecalManager* SurfaceMarks::GetDecals() const
{
    return BFGameStateMgr::Get()->GetOptions()->mVideo.mShowWorldDecals ? mDecals.get() : nullptr;
}

void SurfaceMarks::AddWorldBulletHole(const BFVector3& point, const BFVector3& normal, std::uint32_t material,
                                      const BFSimRoom& room, bool isTwoSided)
{
    if (DecalManager* const decals = GetDecals()) {
        decals->AddWorldHole(room, {point, -normal, material, GetLight(&room, point, normal), room.mRoom});
        if (isTwoSided) {
            decals->AddWorldHole(room,
                                 {point, normal, material, GetLight(&room, point, -normal), room.mRoom});
        }
    }
}

void SurfaceMarks::AddObjectBulletHole(const BFVector3& point, const BFVector3& normal,
                                       std::uint32_t material, BFGroupNode& node,
                                       std::span<PhysBody* const> bodies, const BFSimRoom* room)
{
    if (DecalManager* const decals = GetDecals()) {
        decals->AddObjectHole(
            node, bodies,
            {point, -normal, material, GetLight(room, point, normal), room ? room->mRoom : nullptr});
    }
}

void SurfaceMarks::AddDefinitionDecal(const BFVector3& point, const BFVector3& direction,
                                      const DecalEffectData& definition, const BFSimRoom& room)
{
    if (DecalManager* const decals = GetDecals()) {
        const EffectFrames& look = OzeEffectsMgr::Get()->GetEffects().GetFrames(definition);
        decals->AddDefinitionDecal(room, {point, direction, 0, GetLight(&room, point, -direction)},
                                   definition, look);
    }
}

void SurfaceMarks::ClearMarks()
{
    mBlood.Clear();
    mDecals.reset();
}

static bool IsBloodWanted()
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    const BFBaseOptions& options = *state.GetOptions();
    return !ServesOnly() && options.mGame.mEnableBlood && options.mVideo.mShowCharacterDecals;
}

void SurfaceMarks::SpawnBloodHit(const SimHuman& human, std::size_t bone, const BFVector3& point,
                                 const BFVector3& direction)
{
    static constexpr const char* kMarks[] = {"blood_mark1", "blood_mark2", "blood_mark3"};
    if (IsBloodWanted()) {
        BFRandom& random = BFRandom::GetShared();
        OzeEffectsMgr::Get()->SpawnComposite({point, -direction, nullptr, human.GetRoom()->mRoom},
                                             "Blood_Hit_Mist");
        AddBlood(human, {bone, point, direction, random.GetFloatInRange(0.16f, 0.2f)},
                 kMarks[random.GetIntInRange(0, 2)]);
    }
}

void SurfaceMarks::AddShrapnelBlood(const SimHuman& human, std::size_t bone, const BFVector3& point,
                                    const BFVector3& direction)
{
    if (IsBloodWanted()) {
        AddBlood(human, {bone, point, direction, BFRandom::GetShared().GetFloatInRange(0.6f, 0.8f)},
                 "blood_shrapnel");
    }
}

void SurfaceMarks::AddBlood(const SimHuman& human, const CharacterDecals::Mark& mark, const char* name)
{
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    const BaseEffectData* const definition = effects.FindDefinition(name);
    const BFPCPrimitive* const look =
        definition ? effects.GetEffects().GetFrames(*definition).GetAt(0) : nullptr;
    if (!look || !human.mMixer) {
        return;
    }
    const BFRef<BFSurface> texture(look->GetPrimaryTexture());
    constexpr std::size_t kBody = 0, kHead = 1;
    for (const std::size_t entry : {kBody, kHead}) {
        for (const BFRef<BFSkinnedModel>& model : human.mMixer->GetManager().GetLevels(0, entry)) {
            mBlood.Add(*human.mNode, model, mark, texture);
        }
    }
}

void SurfaceMarks::RemoveNodeDecals(BFGroupNode& node)
{
    if (mDecals) {
        mDecals->RemoveNodeDecals(node);
    }
    mBlood.Remove(node);
}

void SurfaceMarks::MoveNodeDecals(BFGroupNode& from, BFGroupNode& to)
{
    if (mDecals) {
        mDecals->MoveNodeDecals(from, to);
    }
}
