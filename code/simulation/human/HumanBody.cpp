#include "code/simulation/human/HumanBody.h"

#include "code/simulation/OzeSimController.h"
#include "common/code/simcore/BFFilterWord.h"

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
