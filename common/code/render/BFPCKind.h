#pragma once

#include "common/code/render/BFPCLightShaders.h"
#include "common/code/render/BFPCShaders.h"

class BFPCDraw;

// One draw call over a surface: shaders and what they are given.
struct BFPCLayer {
    struct Vertices { // with or without a shader for fog
        constexpr Vertices() = default;
        constexpr Vertices(const BFPCVertexShader BFPCShaders::* shader) : fogged(shader) {}
        constexpr Vertices(const BFPCShader BFPCShaders::* shader) : single(shader) {}
        const BFPCVertexShader BFPCShaders::* fogged = nullptr;
        const BFPCShader BFPCShaders::* single = nullptr;
    };
    using Pixels = const BFPCPixelShader BFPCShaders::*;

    // A letter for each stage: Primary texture, Darkmap, Specular mask, Environment, distortion (X),
    // Auxiliary picture of the screen, and the Blended textures B and C.
    std::string_view textures;
    Vertices vertices;
    Pixels pixels = nullptr;
    Pixels brightPixels = nullptr; // where vertices hold half of their colour, if that needs another one
    Pixels plainPixels = nullptr;  // for textures that take no colour from the vertices
    BFPCShaderVariantMap BFPCShaders::* lit =
        nullptr; // instead, for objects that the lights of the scene light
};

// A kind of material: a row of the table. Most kinds differ only in their layers.
struct BFPCKind {
    enum Number {
        kFallback, // for what no other can draw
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
    enum Lights : std::uint8_t {
        kNoLights,
        kHighlights,
        kAllLights
    }; // that are added in passes of their own
    enum Split : std::uint8_t { kNever, kWhenBlended, kWhenTransparent, kWhenMirroring };

    Number number;
    std::uint32_t textures; // slots of the description that it uses
    void (BFPCDraw::*draw)();
    BFPCLayer surface;
    Lights lights = kNoLights;
    int highlights = -1;  // a BFPCLightShaders::Surface
    Split split = kNever; // then these two are drawn in place of the surface, the second added to the first
    BFPCLayer below = {}, above = {};
    bool hasFog = true;

    bool Holds(std::uint32_t slot) const { return textures & slot; }
    static const BFPCKind* Find(int number); // null: there is none
};
