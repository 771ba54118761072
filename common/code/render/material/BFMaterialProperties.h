#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/render/material/BFBatchKey.h"

#include <iosfwd>
#include <vector>

// Properties of a material other than its textures and render states.
struct BFMaterialProperties {
    static constexpr std::uint32_t kWater = 4; // a value of mType

    // True if both look the same.
    bool Equals(const BFMaterialProperties& other) const;

    std::array<BFColor, 4> mColours = {kNone, kNone, kNone, kNone};
    std::uint16_t mSpecularPower = 0;
    std::uint16_t mSpecularScale = 0; // hundredths
    std::uint32_t mFlags = 0;
    std::uint32_t mMirrorKind = 0; // see BFMirror; 0: none
    std::uint32_t mType = 0;
    float mMirrorBlend = 1;                            // strength of a mirror's own texture
    std::array<std::uint8_t, 2> mPercent = {100, 100}; // reflection; view through a mirror
    BFBatchKey mHighlight{};
    std::vector<std::uint8_t> mExtra{}; // water only: its waves

private:
    static constexpr BFColor kNone = {0, 0, 0, 0};
};

std::istream& ReadMaterialRecord(std::istream& in, BFMaterialProperties& material);
std::ostream& WriteMaterialRecord(std::ostream& out, const BFMaterialProperties& material);

BFColor& HalveColour(BFColor& colour); // leaves alpha unchanged
