#pragma once

#include "common/code/core/BFMatrix.h"
#include "common/code/core/BFPlane.h"
#include "common/code/scene/nodes/BFLightRegistry.h"
#include "common/code/scene/view/BFSurface.h"

// The light that casts shadows, and its shadow map. Fill this in before drawing materials with shadow passes.
struct BFPCShadow {
    BFRef<BFSurface> map;
    BFLightRegistry::Entry light;
    BFVector3 origin{};  // in world space; a directional light casts no shadows beyond it
    float coneAngle = 0; // cone that the map of a point light covers, in radians
    BFMatrix toMap;      // world space to texture coordinates in the map
    BFColor color;
    float strength = 1; // less than 1 in faint sunlight, or if the object also casts another shadow
    inline static float depthBias = 0.01f, slopeBias = 0;
};
