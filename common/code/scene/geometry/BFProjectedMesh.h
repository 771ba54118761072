#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/scene/geometry/BFRevision.h"

#include <cstdint>
#include <vector>

// Triangles that a picture falls on, ready for the renderer. They are wound like the faces of models:
// clockwise ones are to be culled.
struct BFProjectedMesh {
    struct Vertex {
        BFVector3 position;
        std::uint32_t colour = 0; // ARGB
        BFVector2 texture;
    };
    struct Basis { // where the axes of the picture lie, for bumps
        BFVector3 tangent, binormal;
    };

    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> indices; // three a triangle
    bool hasBases = false;
    std::vector<Basis> bases; // one a vertex, if there are any
    BFRevision revision;

    void Clear()
    {
        vertices.clear();
        indices.clear();
        bases.clear();
        revision.MarkChanged();
    }
};
