#include "code/simulation/PlayerStatistics.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"

#include <algorithm>
#include <numeric>

std::int32_t PlayerStatistics::GetHitPercentage() const
{
    const double hits = mCounters[kHits];
    const double most = std::max(mCounters[kShots], mCounters[kHits]); // one shot may hit more than once
    return hits > 0 ? std::int32_t(hits / most * 100 + 0.5) : 0;
}

std::int32_t PlayerStatistics::GetScore() const
{
    const auto first = mCounters.begin() + kFirstScore;
    const auto end = mCounters.begin() + kLastScore + 1;
    return std::int32_t(std::accumulate(first, end, std::int64_t(0)) - mCounters[kPenalty]);
}

void PlayerStatistics::ReadBin(std::istream& in)
{
    const auto count = ReadBytes<std::uint8_t>(in);
    if (count != kCounters) {
        BFErrorRecord("PlayerStatistics::ReadBin", 114)
            << "Number of Stats in stream do not match number defined!\n";
    }
    for (std::size_t i = 0; i < std::min<std::size_t>(count, kCounters); ++i) {
        ReadBytes(in, mCounters[i]);
    }
}

void PlayerStatistics::WriteBin(std::ostream& out) const
{
    WriteBytes(out, std::uint8_t(kCounters));
    WriteBytes(out, mCounters);
}
