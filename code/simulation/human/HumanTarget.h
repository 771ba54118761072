#pragma once

#include "code/simulation/human/HumanBone.h"
#include "platform/physics/PhysPhantom.h"

// Hitboxes of a person without a ragdoll, standing or crouched: a capsule for each limb, named by its bone.
namespace HumanTarget {

BFRef<PhysPhantom> Create(std::uint32_t group);
void Place(PhysPhantom& target, const PhysTransform& feet, bool isCrouched);
HumanBone GetBoneOfHit(const PhysHit& hit);
BFVector3 GetBonePoint(HumanBone bone, bool isCrouched); // relative to the feet

} // namespace HumanTarget
