#pragma once

#include "common/code/scene/geometry/BFGeometryChannel.h"

// The latest result of the projection clipper. All clippers reuse its memory.
struct BFProjection {
    struct Vertex {
        BFVector3 position;
        BFVector2 texture;
        float intensity;
    };
    std::vector<Vertex> vertices;
    std::vector<BFIndexedFace> faces;
};
extern BFProjection gProjection;
