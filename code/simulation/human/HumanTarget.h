#pragma once

#include "code/simulation/human/HumanBone.h"
#include "platform/physics/PhysPhantom.h"

// What shots meet of a person who stands or crouches upright: a capsule for each limb, known by its bone.
namespace HumanTarget {

BFRef<PhysPhantom> Create(std::uint32_t group);
void Place(PhysPhantom& target, const PhysTransform& feet, bool isCrouched);
HumanBone GetBoneOfHit(const PhysHit& hit);
BFVector3 GetBonePoint(HumanBone bone, bool isCrouched); // seen from the feet

} // namespace HumanTarget
