#include "common/code/simcore/BFPortalPhantom.h"

#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimEntity.h"
#include "common/code/simcore/BFSimPortal.h"

#include <cmath>

namespace {

BFBox GetReach(const BFSimPortal& portal)
{
    constexpr float kDepth = 0.75f; // reach on both sides of the portal
    BFBox box = portal.GetBox();
    const BFVector3 reach = {std::abs(portal.mNormal.x) * kDepth, std::abs(portal.mNormal.y) * kDepth, 0};
    box.min -= reach;
    box.max += reach;
    return box;
}

BFSimEntity* GetWalker(const PhysPhantom& phantom)
{
    return phantom.HasProperty(kCrossesPortalsProperty) ? BFSimEntity::GetOwner(phantom) : nullptr;
}

} // namespace

BFPortalPhantom::BFPortalPhantom(BFSimPortal& portal)
    : PhysPhantom(GetReach(portal), MakeFilterWord(kPeopleOnlyLayer, 7)), mPortal(portal)
{
    SetProperty(kPortalProperty, &portal);
}

bool BFPortalPhantom::OnOverlapAdded(PhysPhantom& other)
{
    BFSimEntity* const walker = GetWalker(other);
    return walker && walker->EnterPortal(mPortal);
}

void BFPortalPhantom::OnOverlapRemoved(PhysPhantom& other)
{
    if (BFSimEntity* const walker = GetWalker(other)) {
        walker->LeavePortal(mPortal);
    }
}
