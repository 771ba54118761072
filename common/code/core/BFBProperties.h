#pragma once

#include "common/code/core/BFString.h"

#include <array>
#include <cstdint>
#include <iosfwd>
#include <vector>

// The texture properties in an image file. BFB itself uses only the mip levels; the rest is for the renderer.
struct BFBProperties {
    enum Flag : std::size_t { kBlends, kTestsAlpha, kHasMipLevels, kIsAnimated, kHasFrames }; // for mFlags

    struct Entry {
        BFString mName;
        std::vector<std::array<std::uint8_t, 16>> mItems;
    };

    void ReadBin(std::istream& in, std::uint32_t version);
    bool IsAnimated() const
    {
        return mFlags[kIsAnimated] || (mFlags[kHasFrames] && mFramePeriod != 0 && !mFrames.empty());
    }

    std::array<std::uint8_t, 8> mFlags = {0, 0, 1, 0, 0, 1, 0, 0};
    std::uint32_t mAnimationMode = 0;
    std::uint32_t mSourceBlend = 2; // this and the next three have the same values as in a material
    std::uint32_t mDestBlend = 3;
    std::uint32_t mAlphaFunction = 0;
    std::uint8_t mAlphaReference = 0;
    float mFramePeriod = 0; // in seconds
    std::array<std::uint32_t, 4> mOther = {};
    std::vector<BFString> mFrames;    // names of images
    std::uint32_t mMipLevelCount = 0; // 0: derived from the image size
    std::uint32_t mDetail = 0;        // high values keep more detail at low texture settings
    BFString mText;
    std::int32_t mNumber = -1;
    std::vector<Entry> mEntries;
    std::vector<std::uint8_t> mBlob;
};
