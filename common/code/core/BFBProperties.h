#pragma once

#include "common/code/core/BFString.h"

#include <array>
#include <cstdint>
#include <iosfwd>
#include <vector>

// What an image file says about its texture. Only the mip levels matter to the image itself; the rest is
// carried for the renderer.
struct BFBProperties {
    static constexpr int kHasMipLevels = 2; // in mFlags

    struct Entry {
        BFString mName;
        std::vector<std::array<std::uint8_t, 16>> mItems;
    };

    void ReadBin(std::istream& in, std::uint32_t version);

    std::array<std::uint8_t, 8> mFlags = {0, 0, 1, 0, 0, 1, 0, 0};
    std::uint32_t mWordA = 0;
    std::uint32_t mWordB = 2;
    std::uint32_t mWordC = 3;
    std::uint32_t mWordD = 0;
    std::uint8_t mByteE = 0;
    std::array<std::uint32_t, 5> mWordsFToJ = {};
    std::vector<BFString> mNames;
    std::uint32_t mMipLevelCount = 0; // 0: as many as the size of the image gives
    std::uint32_t mWordL = 0;
    BFString mName;
    std::int32_t mWordM = -1;
    std::vector<Entry> mEntries;
    std::vector<std::uint8_t> mBlob;
};
