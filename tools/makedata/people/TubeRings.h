#pragma once

#include "tools/makedata/people/Tubes.h"

// Where the rings of a tube are on somebody who stands at rest.

struct PlacedBone {
    int bone;
    float side; // -1: on the right, where y is turned round
};
PlacedBone FindBone(const BFString& name, bool isRight); // what the source says is the left one
BFVector3 Turn(const PlacedBone& bone, const BFVector3& way);
BFVector3 Place(const PlacedBone& bone, const BFVector3& at);

struct PlacedRing {
    int bone;
    BFVector3 middle;
    BFVector3 form; // deep, wide, square
    float down;     // how far from the first one, on the tube's surface
};
using Rings = std::vector<PlacedRing>;

Rings PlaceRings(const Tube& tube, int level, bool isRight);
