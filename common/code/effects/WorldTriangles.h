#pragma once

#include "common/code/render/BFDirect3DDrawManager.h"

#include <vector>

class BFSurface;
struct BFProjectedMesh;

// Flat things in the world that are made anew for each picture, all with one texture: drawn at once, onto
// what stands there.
class WorldTriangles {
public:
    enum Blend { kReplaces, kMixes, kAdds, kDarkens }; // what is there

    // Corners follow each other around it.
    void AddQuad(const std::array<BFDynamicVertex, 4>& corners);
    void AddMesh(const BFProjectedMesh& mesh);
    // Empties it.
    void Draw(BFSurface& texture, Blend blend);

private:
    std::vector<BFDynamicVertex> mCorners;
    std::vector<std::uint16_t> mTriangles;
};
