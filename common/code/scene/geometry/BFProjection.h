#pragma once

#include "common/code/scene/geometry/BFGeometryChannel.h"

// What the projection clipper has cut out last. One clipper after the other uses the same memory.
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
