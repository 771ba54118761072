#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFVector2.h"
#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <vector>

class BFSceneNode;

// What a ray has met. Only triangles have a place; the last three are filled when the query wants them.
struct BFRayPickHit {
    BFSceneNode* node = nullptr; // or the piece of geometry
    std::uint16_t serial = 0;
    std::uint16_t face = 0;
    BFVector3 point{};
    float distance = 0;
    BFVector2 texture{};
    BFVector3 normal{}; // in the frame of the geometry
    BFColor colour = {0, 0, 0, 0};
};

// Which nodes and triangles does a ray meet?
struct BFRayPick {
    bool boundsEndSearch = false; // a node whose bounds are met is not looked into
    bool stopAfterFirst = false;  // with boundsEndSearch
    bool trianglesOnly = false;   // else every node whose bounds are met is a hit too
    bool cullBackFaces = false;
    bool wantsTexture = false, wantsNormal = false, wantsColour = false;
    std::vector<BFRayPickHit> hits{};

    bool IsDone() const { return boundsEndSearch && stopAfterFirst && !hits.empty(); }
    void AddHit(const BFRayPickHit& hit) { hits.push_back(hit); }
};
