#pragma once

#include "common/code/core/BFStreamable.h"

#include <array>

// Two vectors and three bytes in a stream or message.
struct SimVectorPairRecord : BFStreamable {
    static constexpr std::uint16_t kClassID = 74;
    static constexpr std::uint8_t kNothingRead = 31; // one bit per field

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    std::array<std::array<float, 3>, 2> mVectors{};
    std::array<std::uint8_t, 3> mBytes{};
    std::uint8_t mMissing = kNothingRead;
};
