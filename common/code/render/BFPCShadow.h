#pragma once

#include "common/code/core/BFMatrix.h"
#include "common/code/core/BFPlane.h"
#include "common/code/scene/nodes/BFLightRegistry.h"
#include "common/code/scene/view/BFSurface.h"

// The light that throws shadows, and the map that they are drawn with. Whoever draws the map fills this in
// before materials with the shadow passes are drawn.
struct BFPCShadow {
    BFRef<BFSurface> map; // of depths
    BFLightRegistry::Entry light;
    BFVector3 origin{};  // in the world; a directional light has no shadows in front of it
    float coneAngle = 0; // of what the map shows of a point light, in radians
    BFMatrix toMap;      // from the world to coordinates in the map
    BFColor color;
    inline static float depthBias = 0.01f, slopeBias = 0;
};
