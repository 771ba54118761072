#include "common/code/network/transport/BFVersion.h"

#include <array>
#include <cstdio>
#include <ostream>

bool BFVersion::Write(BFNetStream& stream) const
{
    return stream.WriteU8(mMajor) && stream.WriteU8(mMinor) && stream.WriteU8(std::uint8_t(mLetter));
}

bool BFVersion::Read(BFNetStream& stream)
{
    std::uint8_t letter = 0;
    const bool isRead = stream.ReadU8(mMajor) && stream.ReadU8(mMinor) && stream.ReadU8(letter);
    mLetter = std::int8_t(letter);
    return isRead;
}

std::ostream& operator<<(std::ostream& out, const BFVersion& version)
{
    std::array<char, 16> text{};
    std::snprintf(text.data(), text.size(), "%.3u.%.2u%c", unsigned(version.mMajor), unsigned(version.mMinor),
                  version.mLetter);
    return out << text.data();
}
