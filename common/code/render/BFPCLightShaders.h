#pragma once

#include "common/code/render/BFPCShaderFactory.h"

#include <array>

// The shaders of passes that add a light or its shadow with the full precision of pixel shaders. Their files
// in shaders/ tell which textures and constants they take.
class BFPCLightShaders {
public:
    enum Light { kDirectional, kPoint, kSpot, kLightCount };
    enum Surface { kSpecular, kDarkmap, kNormalMap, kNormalMapDarkmap, kSurfaceCount };
    enum Object { kStatic, kLit, kSkinned, kObjectCount }; // lit by the scene's lights, the last too
    static constexpr int kQualityCount = 3;                // 1, 4 or 9 samples of the shadow map

    // Devices that compare depths while they read a texture draw sharper shadows with less work.
    BFPCLightShaders(BFPCShaderFactory& factory, bool hardwareShadows);

    // Into the shadow map.
    BFPCShader vsDepth, vsDepthSkinned;
    BFPCShader vsDepthUV1; // for the holes in the primary texture of a surface with a light map
    BFPCPixelShader psDepth, psDepthAlpha;

    // The shadow alone, and the light with its shadow.
    std::array<BFPCShader, kLightCount> vsShadowReceive, vsShadowReceiveSkinned, vsShadowReceiveLit,
        vsShadowReceiveLitSkinned;
    using Qualities = std::array<BFPCPixelShader, kQualityCount>;
    std::array<Qualities, kLightCount> psShadow;
    Qualities psShadowTextured;

    // Highlights. The vertex shaders for shadows lead into the shadow map, so do all those of spot lights.
    std::array<std::array<std::array<BFPCShader, kLightCount>, kObjectCount>, kSurfaceCount> vsPixelLight;
    std::array<std::array<BFPCPixelShader, kLightCount>, kSurfaceCount> psPixelLight;
    std::array<std::array<BFPCShader, kLightCount>, kObjectCount> vsPixelLightShadow; // of specular surfaces
    std::array<Qualities, kLightCount> psPixelLightShadow;
};
