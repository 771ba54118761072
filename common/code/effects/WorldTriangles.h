#pragma once

#include "common/code/render/BFDirect3DDrawManager.h"

#include <vector>

class BFSurface;
struct BFProjectedMesh;

// Triangles in the world that are rebuilt for each frame and share one texture. They are drawn immediately,
// over other geometry.
class WorldTriangles {
public:
    enum Blend { kReplaces, kMixes, kAdds, kDarkens }; // how they change the background

    // Corners are in order round the quad.
    void AddQuad(const std::array<BFDynamicVertex, 4>& corners);
    void AddMesh(const BFProjectedMesh& mesh);
    // Draws all triangles, then removes them.
    void Draw(BFSurface& texture, Blend blend);

private:
    std::vector<BFDynamicVertex> mCorners;
    std::vector<std::uint16_t> mTriangles;
};
