#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/scene/view/BFSurface.h"

#include <optional>

// A texture entry of a model file.
struct BFTextureRecord {
    struct Cube {
        bool isGenerated = false; // created by the renderer, not from six files
        std::uint8_t format = 0;
        std::uint32_t size = 0, word = 0;
        BFVector3 direction;
        std::array<BFString, 6> faces;
    };
    struct Distortion {
        std::array<float, 4> matrix = {1, 0, 0, 1};
        float scale = 1, offset = 0; // applied to the luminance
    };
    struct ExtraMap { // never drawn
        std::array<float, 2> scales{};
        std::array<std::uint32_t, 3> words{};
    };

    bool Read(std::istream& in, std::uint32_t version);
    std::uint32_t GetFilter() const; // depends on the player's options

    BFRef<BFSurface> mTexture; // may be null
    BFString mName;
    std::uint32_t mVariant = 0; // see BFPCTexture::variant
    std::uint32_t mAddress = 0;
    float mBrightness = 0; // brightness of the vertices; 0: they keep their own colours
    float mStrength = 1;   // used by environment maps
    std::optional<Cube> mCube;
    std::optional<Distortion> mDistortion;
    std::optional<ExtraMap> mExtraMap;
};
