#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/scene/geometry/BFRevision.h"

#include <vector>

// The positions used by all parts of a model. Copies of the model may share them.
struct BFVertexPool {
    std::vector<BFVector3> positions;
    BFRevision revision;
};
