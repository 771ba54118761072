#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFVector2.h"
#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <vector>

class BFSceneNode;

// A hit of a ray. Only triangles have a position; the last three fields are filled in on request.
struct BFRayPickHit {
    BFSceneNode* node = nullptr; // may be a piece of geometry
    std::uint16_t serial = 0;
    std::uint16_t face = 0;
    BFVector3 point{};
    float distance = 0;
    BFVector2 texture{};
    BFVector3 normal{}; // in model space
    BFColor colour = {0, 0, 0, 0};
};

// A query for the nodes and triangles that a ray hits.
struct BFRayPick {
    bool boundsEndSearch = false; // skips the contents of nodes whose bounds are hit
    bool stopAfterFirst = false;  // only with boundsEndSearch
    bool trianglesOnly = false;   // otherwise, bounds count as hits, too
    bool cullBackFaces = false;
    bool wantsTexture = false, wantsNormal = false, wantsColour = false;
    std::vector<BFRayPickHit> hits{};

    bool IsDone() const { return boundsEndSearch && stopAfterFirst && !hits.empty(); }
    void AddHit(const BFRayPickHit& hit) { hits.push_back(hit); }
};
