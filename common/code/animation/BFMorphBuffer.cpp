#include "common/code/animation/BFMorphBuffer.h"

#include "common/code/core/BFBinaryStream.h"

#include <algorithm>

namespace {

constexpr std::uint32_t kSmallestTarget = 6; // two empty lists and a name

} // namespace

bool BFMorphBuffer::ReadRecord(std::istream& in)
{
    ReadBytes<std::uint32_t>(in);
    mTargets.assign(ReadCount(in, kSmallestTarget), {});
    if (!std::ranges::all_of(mTargets, [&](MorphTarget& target) { return target.ReadBin(in); })) {
        return false;
    }
    mVertices.clear();
    for (const MorphTarget& target : mTargets) {
        mVertices.insert(mVertices.end(), target.indices.begin(), target.indices.end());
    }
    std::ranges::sort(mVertices);
    mVertices.erase(std::ranges::unique(mVertices).begin(), mVertices.end());
    for (MorphTarget& target : mTargets) {
        for (std::uint16_t& index : target.indices) {
            index = std::uint16_t(std::ranges::lower_bound(mVertices, index) - mVertices.begin());
        }
    }
    const auto listed = ReadBytes<std::uint16_t>(in); // the file repeats the vertices: skipped
    in.ignore(listed * std::streamsize(sizeof(std::uint16_t)));
    return bool(in);
}

bool BFMorphBuffer::FillBasePositions(std::span<const BFVector3> pool)
{
    if (!mVertices.empty() && mVertices.back() >= pool.size()) {
        return false;
    }
    mBase.clear();
    for (const std::uint16_t vertex : mVertices) {
        mBase.push_back(pool[vertex]);
    }
    return true;
}

void BFMorphBuffer::MoveVertices(std::span<const MorphDelta> deltas, std::span<BFVector3> pool) const
{
    for (std::size_t i = 0; i < mBase.size(); ++i) {
        pool[mVertices[i]] = mBase[i] + ToVector(deltas[i]);
    }
}
