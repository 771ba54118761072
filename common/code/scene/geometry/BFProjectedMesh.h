#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/scene/geometry/BFRevision.h"

#include <cstdint>
#include <vector>

// Triangles that a texture is projected onto, ready for the renderer. They are wound like the faces of
// models: clockwise ones must be culled.
struct BFProjectedMesh {
    struct Vertex {
        BFVector3 position;
        std::uint32_t colour = 0; // ARGB
        BFVector2 texture;
    };
    struct Basis { // directions of the texture's axes, for normal mapping
        BFVector3 tangent, binormal;
    };

    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> indices; // three per triangle
    bool hasBases = false;
    std::vector<Basis> bases; // one per vertex, or empty without hasBases
    BFRevision revision;

    void Clear()
    {
        vertices.clear();
        indices.clear();
        bases.clear();
        revision.MarkChanged();
    }
};
