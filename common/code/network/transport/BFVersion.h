#pragma once

#include "common/code/core/BFNetStream.h"

#include <iosfwd>

struct BFVersion {
    std::uint8_t mMajor = 0;
    std::uint8_t mMinor = 0;
    std::int8_t mLetter = 0;

    auto operator<=>(const BFVersion&) const = default;
    bool Write(BFNetStream& stream) const;
    bool Read(BFNetStream& stream);
};

std::ostream& operator<<(std::ostream& out, const BFVersion& version); // "004.00b"
