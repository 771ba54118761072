#pragma once

#include "common/code/simcore/BFNodeCollision.h"

#include <memory>

struct BFCollisionReading { // of one model
    BFNodeCollision& node;
    bool hasMaterials; // old files have none
};

// The shape that follows, a 32-bit type first. Null for what can't be right.
std::shared_ptr<BFCollisionShape> ReadCollisionShape(std::istream& in, const BFCollisionReading& reading);
