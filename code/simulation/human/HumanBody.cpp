#include "code/simulation/human/HumanBody.h"

#include "code/simulation/human/SimHuman.h"
#include "common/code/simcore/BFFilterWord.h"

#include <algorithm>

bool HumanContacts::AcceptObject(const PhysCollidable& object)
{
    const auto* const owner = dynamic_cast<const OzeSimController*>(BFSimEntity::GetOwner(object));
    const std::uint32_t layer = GetLayer(object.GetFilterWord());
    if (object.IsPhantom() && (!owner || layer != kProxyLayer)) {
        return false; // openings and the like
    }
    if (mIsClimbing) {
        return owner && !owner->IsDead() && layer == kProxyLayer;
    }
    if (layer == kThrownLayer || layer == kClothLayer || layer == kBeamLayer) {
        return false;
    }
    return !owner || (mIsAlive && !owner->IsDead());
}

void HumanContacts::ProcessPlanes(std::vector<PhysProxyPlane>& planes)
{
    constexpr float kSteepest = 0.01f;
    for (PhysProxyPlane& plane : planes) {
        const auto* const other = dynamic_cast<const SimHuman*>(BFSimEntity::GetOwner(*plane.hit.object));
        if (!other) {
            continue;
        }
        if (std::ranges::count(mPeople, other->GetObjectID()) == 0) {
            mPeople.push_back(other->GetObjectID());
        }
        plane.enabled = !mIsClimbing;
        const BFVector3 level = {plane.normal.x, plane.normal.y, 0};
        const float length = level.Length();
        if (length > kSteepest) {
            plane.normal = level / length;
            plane.distance /= length;
        } else {
            plane.normal = {0, 0, plane.normal.z < 0 ? -1.0f : 1.0f};
        }
    }
}
