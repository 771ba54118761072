// Directions of shots: a player's follow the view; the AI's go to the target or, by chance, beside it.
#include "code/main/FireTeam.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/objects/SimDestructible.h"
#include "common/code/core/BFRandom.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

// Shots that miss a person often hit something breakable nearby instead.
const SimDynamic* FindBreakableNear(const SimHuman& shooter, const BFVector3& from, const BFVector3& target)
{
    constexpr float kFragileChance = 0.75f, kOtherChance = 0.15f;
    const BFVector3 way = target - from;
    const float cone = std::max(std::cos(std::atan2(OzeGameConstants::kMissRadius, way.Length())),
                                OzeGameConstants::kMissCosine);
    const BFSimRoom* const below = BFSimScene::Get()->FindRoomBelow(target);
    const BFSimRoom* const room = below ? below : shooter.GetRoom();
    if (!room) {
        return nullptr;
    }
    for (BFSimEntity* const entity : room->GetObjects()) {
        const auto* const object = dynamic_cast<const SimDynamic*>(entity);
        if (!object || (!object->IsFragile() && !dynamic_cast<const SimDestructible*>(object)) ||
            (object->GetBoundsCentre() - from).GetNormalized().Dot(way.GetNormalized()) < cone) {
            continue;
        }
        if (BFRandom::GetShared().GetFloat() < (object->IsFragile() ? kFragileChance : kOtherChance)) {
            return object;
        }
    }
    return nullptr;
}

} // namespace

const AITeamAccuracyData& SimHuman::GetTeamAccuracy() const
{
    static constexpr AITeamAccuracyData kNone;
    const FireTeam* const team = GetFireTeam();
    return team && team->mCombatModel ? team->mCombatModel->mAccuracy : kNone;
}

void SimHuman::UpdateSpread(float dt)
{
    if (mInventory.GetSelectedItem()) {
        mAccuracy.Update(*this, dt);
    }
}

BFVector3 SimHuman::ApplySpread(const BFVector3& direction)
{
    const float magnification =
        std::tan(OzeGameConstants::kFieldOfView / 2) / std::tan(mState.mLife.mFieldOfView / 2);
    return mAccuracy.SpreadDirection(direction, magnification);
}

BFVector3 SimHuman::GetShotDirection()
{
    const BFVector3 view = GetViewDirection().GetNormalized();
    if (!IsNotPlayerControlled()) {
        return IsActiveAndFlagged() ? view : ApplySpread(view);
    }
    const BFVector3 from = GetViewPoint(); // where shots begin
    const BFVector3 direction = (mChances.mAimPoint - from).GetNormalized();
    if (!HasFlag(kMissesShot)) {
        return direction;
    }
    if (const SimDynamic* const thing = FindBreakableNear(*this, from, mChances.mAimPoint)) {
        return (thing->GetRandomPointInBounds() - from).GetNormalized();
    }
    return ApplySpread(direction);
}
