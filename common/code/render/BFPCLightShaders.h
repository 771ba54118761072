#pragma once

#include "common/code/render/BFPCShaderFactory.h"

#include <array>

// Shaders for passes with per-pixel lighting or shadows. Their files in shaders/ describe the textures and
// constants.
class BFPCLightShaders {
public:
    enum Light { kDirectional, kPoint, kSpot, kLightCount };
    enum Surface { kSpecular, kDarkmap, kNormalMap, kNormalMapDarkmap, kSurfaceCount };
    enum Object { kStatic, kLit, kSkinned, kObjectCount }; // all but kStatic: lit by the scene's lights
    static constexpr int kQualityCount = 3;                // 1, 4 or 9 samples of the shadow map

    // `hardwareShadows`: the device compares depths while sampling, which makes shadows sharper and faster.
    BFPCLightShaders(BFPCShaderFactory& factory, bool hardwareShadows);

    // Rendering the shadow map.
    BFPCShader vsDepth, vsDepthSkinned;
    BFPCShader vsDepthUV1; // for cut-out surfaces with a light map
    BFPCPixelShader psDepth, psDepthAlpha;

    // Receiving shadows: the shadow alone, or (Lit) the light together with its shadow.
    std::array<BFPCShader, kLightCount> vsShadowReceive, vsShadowReceiveSkinned, vsShadowReceiveLit,
        vsShadowReceiveLitSkinned;
    using Qualities = std::array<BFPCPixelShader, kQualityCount>;
    std::array<Qualities, kLightCount> psShadow;
    Qualities psShadowTextured;

    // Highlights. Vertex shaders for shadows and for spot lights also output coordinates in a projected
    // texture.
    std::array<std::array<std::array<BFPCShader, kLightCount>, kObjectCount>, kSurfaceCount> vsPixelLight;
    std::array<std::array<BFPCPixelShader, kLightCount>, kSurfaceCount> psPixelLight;
    std::array<std::array<BFPCShader, kLightCount>, kObjectCount> vsPixelLightShadow; // only for kSpecular
    std::array<Qualities, kLightCount> psPixelLightShadow;
};
