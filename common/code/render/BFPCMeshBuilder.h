#pragma once

#include "common/code/render/BFPCGeometryBatch.h"

// Makes triangles of what a piece of geometry holds. Particles and splinters turn to the camera or as they
// fly.
BFPCGeometryBatch::Mesh BuildMesh(const BFGeometry& geometry, const BFCamera& camera);
// Along u and v of a texture set, for bumps.
void ComputeTangents(BFPCGeometryBatch::Mesh& mesh, std::size_t textureSet);
