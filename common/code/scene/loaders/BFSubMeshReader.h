#pragma once

#include "common/code/scene/geometry/BFPolygonalGeometry.h"

#include <iosfwd>

// What the form of the data depends on.
struct BFSubMeshFormat {
    std::uint32_t version;      // of the model's chunk
    std::uint32_t textureCount; // of the part; the oldest files have as many texture sets
    bool hasMoreColours;        // which nobody uses
};

// These read the vertices and triangles of one part of a model from a model file. False when they can't be
// right; whether they fit the model's positions is for the model to say.
bool ReadTriangles(std::istream& in, const BFSubMeshFormat& format, BFPolygonalGeometry& geometry);
bool ReadStrips(std::istream& in, const BFSubMeshFormat& format, BFPolygonalGeometryEx& geometry);

// As many as the vertices, for SetPackedColours. Some files have more of them, which nobody uses.
std::vector<std::uint32_t> ReadPackedColours(std::istream& in, std::uint32_t count, bool hasMore);
// Takes them over for all vertices.
void SetPackedColours(BFGeometry& geometry, std::span<const std::uint32_t> colours);
