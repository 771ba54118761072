#pragma once

#include "common/code/scene/geometry/BFPolygonalGeometry.h"

#include <iosfwd>

// Determines the layout of the data.
struct BFSubMeshFormat {
    std::uint32_t version;      // version of the model's chunk
    std::uint32_t textureCount; // textures of the part; the oldest files have one texture set for each
    bool hasMoreColours;        // a second set, which is skipped
};

// These read the vertices and triangles of one part of a model. False for damaged data; the model itself
// checks the indices into its positions.
bool ReadTriangles(std::istream& in, const BFSubMeshFormat& format, BFPolygonalGeometry& geometry);
bool ReadStrips(std::istream& in, const BFSubMeshFormat& format, BFPolygonalGeometryEx& geometry);

// Reads one colour per vertex, for SetPackedColours, and skips the second set that some files have.
std::vector<std::uint32_t> ReadPackedColours(std::istream& in, std::uint32_t count, bool hasMore);
// Sets the colours of all vertices, in both formats.
void SetPackedColours(BFGeometry& geometry, std::span<const std::uint32_t> colours);
