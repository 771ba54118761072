#pragma once

#include "common/code/simcore/BFNodeCollision.h"

#include <memory>

struct BFCollisionReading { // context for reading the shapes of one model
    BFNodeCollision& node;
    bool hasMaterials; // old files have none
};

// Reads a shape, beginning with its 32-bit type. Null if it is invalid.
std::shared_ptr<BFCollisionShape> ReadCollisionShape(std::istream& in, const BFCollisionReading& reading);
