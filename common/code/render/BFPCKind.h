#pragma once

#include "common/code/render/BFPCLightShaders.h"
#include "common/code/render/BFPCShaders.h"

class BFPCDraw;

// One draw call for a surface: its shaders and textures.
struct BFPCLayer {
    struct Vertices { // one shader, or variants with and without fog
        constexpr Vertices() = default;
        constexpr Vertices(const BFPCVertexShader BFPCShaders::* shader) : fogged(shader) {}
        constexpr Vertices(const BFPCShader BFPCShaders::* shader) : single(shader) {}
        const BFPCVertexShader BFPCShaders::* fogged = nullptr;
        const BFPCShader BFPCShaders::* single = nullptr;
    };
    using Pixels = const BFPCPixelShader BFPCShaders::*;

    // A letter for the texture of each stage: Primary, Darkmap, Specular mask, Environment, Normal map,
    // distortion (X), Auxiliary (the screen), and the blended textures B and C.
    std::string_view textures;
    Vertices vertices;
    Pixels pixels = nullptr;
    Pixels brightPixels = nullptr;                     // where vertex colours are halved; null: `pixels`
    Pixels plainPixels = nullptr;                      // used with textures that ignore vertex colours
    BFPCShaderVariantMap BFPCShaders::* lit = nullptr; // replaces `vertices` on lit and skinned objects
};

// A kind of material. Most kinds differ only in their layers.
struct BFPCKind {
    enum Number {
        kFallback, // draws materials that no other kind supports
        kUntextured,
        kPrimary,
        kDarkmap,
        kPrimaryDarkmap,
        kSphereEnv = 6,
        kPrimarySphereEnv,
        kPrimarySpecMaskSphereEnv,
        kPrimaryDarkmapSphereEnv,
        kPrimaryDarkmapSpecMaskSphereEnv,
        kTint = 14,
        kMotionEffect,
        kHighlight,
        kFluid,
        kSkinnedPrimary,
        kSkinnedPrimarySpecMask,
        kPrimaryNormal,
        kPrimaryDarkmapNormal,
        kPrimarySpecMask,
        kPrimaryDarkmapSpecMask,
        kPrimarySpecMaskAux,
        kPrimaryDistortionAux,
        kPrimaryDistortionSpecMaskAux,
        kPrimaryDarkmapSpecMaskAux,
        kPrimaryDarkmapDistortionAux,
        kPrimaryDarkmapDistortionSpecMaskAux,
        kShadowPass,
        kColorOverlay,
        kBulletHole,
        kWaterDrops,
        kPrimaryBlend,
        kFrost,
        kEffectTexture,
        kHeatHaze,
        kAdditive,
        kWater,
        kSafetyGlass,
        kNumberCount
    };
    enum Lights : std::uint8_t { kNoLights, kHighlights, kAllLights }; // drawn in separate passes
    enum Split : std::uint8_t { kNever, kWhenBlended, kWhenTransparent, kWhenMirroring };

    Number number;
    std::uint32_t textures; // BFPCMaterialDesc slots that it uses
    void (BFPCDraw::*draw)();
    BFPCLayer surface;
    Lights lights = kNoLights;
    int highlights = -1;  // a BFPCLightShaders::Surface; -1: none
    Split split = kNever; // when `below` replaces the surface and `above` is added to it
    BFPCLayer below = {}, above = {};
    bool hasFog = true;

    bool Holds(std::uint32_t slot) const { return textures & slot; }
    static const BFPCKind* Find(int number); // null if unknown
};
