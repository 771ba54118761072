#pragma once

#include "platform/physics/PhysPhantom.h"

// What shots meet of a person who stands or crouches upright: a capsule for each limb, known by its bone.
namespace HumanTarget {

BFRef<PhysPhantom> Create(std::uint32_t group);
void Place(PhysPhantom& target, const PhysTransform& feet, bool isCrouched);
std::uint32_t GetBoneOfHit(const PhysHit& hit);
BFVector3 GetBonePoint(std::uint32_t bone, bool isCrouched); // seen from the feet

} // namespace HumanTarget
