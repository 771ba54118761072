#pragma once

#include "tools/makedata/people/Tubes.h"

// Places the rings of a tube on a body at rest.

struct PlacedBone {
    int bone;
    float side; // -1: on the right, where y is mirrored
};
PlacedBone FindBone(const BFString& name, bool isRight); // sources name only left bones
BFVector3 Turn(const PlacedBone& bone, const BFVector3& way);
BFVector3 Place(const PlacedBone& bone, const BFVector3& at);

struct PlacedRing {
    int bone;
    BFVector3 middle;
    BFVector3 form; // deep, wide, square
    float down;     // distance from the first ring along the surface
};
using Rings = std::vector<PlacedRing>;

Rings PlaceRings(const Tube& tube, int level, bool isRight);
