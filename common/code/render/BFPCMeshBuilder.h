#pragma once

#include "common/code/render/BFPCGeometryBatch.h"

// Builds the triangles of a piece of geometry. The camera is only needed for particles.
BFPCGeometryBatch::Mesh BuildMesh(const BFGeometry& geometry, const BFCamera& camera);
// Computes tangents and binormals from a texture set, for normal mapping.
void ComputeTangents(BFPCGeometryBatch::Mesh& mesh, std::size_t textureSet);
