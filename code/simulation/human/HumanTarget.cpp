#include "code/simulation/human/HumanTarget.h"

#include "code/simulation/human/HumanConstants.h"
#include "common/code/simcore/BFFilterWord.h"

#include <algorithm>

namespace {

struct Limb { // hitbox of a standing person who faces along x
    HumanBone bone;
    BFVector3 from, to;
    float radius;
};
constexpr Limb kLimbs[] = {
    {HumanBone::Pelvis, {0, 0.07f, 1.08f}, {0, -0.07f, 1.08f}, 0.15f},
    {HumanBone::LeftThigh, {0, 0.105f, 1}, {0, 0.105f, 0.6f}, 0.09f},
    {HumanBone::LeftCalf, {0, 0.105f, 0.55f}, {0, 0.105f, 0.1f}, 0.07f},
    {HumanBone::RightThigh, {0, -0.105f, 1}, {0, -0.105f, 0.6f}, 0.09f},
    {HumanBone::RightCalf, {0, -0.105f, 0.55f}, {0, -0.105f, 0.1f}, 0.07f},
    {HumanBone::Stomach, {0, 0.05f, 1.25f}, {0, -0.05f, 1.25f}, 0.15f},
    {HumanBone::Chest, {0, 0.1f, 1.47f}, {0, -0.1f, 1.47f}, 0.16f},
    {HumanBone::LeftUpperarm, {0, 0.25f, 1.55f}, {0.05f, 0.28f, 1.28f}, 0.06f},
    {HumanBone::LeftForearm, {0.05f, 0.28f, 1.28f}, {0.28f, 0.2f, 1.2f}, 0.05f},
    {HumanBone::Head, {0.01f, 0, 1.82f}, {0.01f, 0, 1.88f}, 0.115f},
    {HumanBone::RightUpperarm, {0, -0.25f, 1.55f}, {0.05f, -0.28f, 1.28f}, 0.06f},
    {HumanBone::RightForearm, {0.05f, -0.28f, 1.28f}, {0.28f, -0.2f, 1.2f}, 0.05f},
};

BFVector3 Lower(const BFVector3& point, bool isCrouched)
{
    return {point.x, point.y, point.z * (isCrouched ? kCrouchedHeight / kStandingHeight : 1)};
}

BFRef<PhysList> MakeShape(bool isCrouched)
{
    const auto shape = BFRef<PhysList>::Take(new PhysList);
    for (const Limb& limb : kLimbs) {
        const auto capsule = BFRef<PhysCapsule>::Take(
            new PhysCapsule(Lower(limb.from, isCrouched), Lower(limb.to, isCrouched), limb.radius));
        shape->Add(capsule.Get(), 0);
    }
    return shape;
}

PhysList* GetShape(bool isCrouched)
{
    static const BFRef<PhysList> standing = MakeShape(false), crouched = MakeShape(true);
    return (isCrouched ? crouched : standing).Get();
}

} // namespace

BFRef<PhysPhantom> HumanTarget::Create(std::uint32_t group)
{
    return BFRef<PhysPhantom>::Take(
        new PhysPhantom(GetShape(false), MakeFilterWord(kHitLayer, kAlive, group), {}));
}

void HumanTarget::Place(PhysPhantom& target, const PhysTransform& feet, bool isCrouched)
{
    if (target.GetShape() != GetShape(isCrouched)) {
        target.SetShape(GetShape(isCrouched));
    }
    target.SetTransform(feet);
}

HumanBone HumanTarget::GetBoneOfHit(const PhysHit& hit)
{
    return hit.child >= 0 && hit.child < int(std::size(kLimbs)) ? kLimbs[hit.child].bone : HumanBone::Stomach;
}

BFVector3 HumanTarget::GetBonePoint(HumanBone bone, bool isCrouched)
{
    const Limb* const limb = std::ranges::find(kLimbs, bone, &Limb::bone);
    return limb == std::end(kLimbs) ? BFVector3() : Lower((limb->from + limb->to) / 2, isCrouched);
}
