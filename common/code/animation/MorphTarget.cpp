#include "common/code/animation/MorphTarget.h"

#include "common/code/core/BFBinaryStream.h"

#include <cmath>

namespace {

constexpr std::uint32_t kSmallestEntry = 8; // an index and a delta

std::int16_t Weigh(std::int16_t part, float weight)
{
    const float weighed = weight * float(part);
    return std::abs(weighed) < 32768 ? std::int16_t(weighed)
                                     : std::int16_t(0); // 0 for what is no number, too
}

MorphDelta Weigh(const MorphDelta& delta, float weight)
{
    return {Weigh(delta.x, weight), Weigh(delta.y, weight), Weigh(delta.z, weight)};
}

} // namespace

void MorphTarget::Scale(float scale)
{
    for (MorphDelta& delta : deltas) {
        delta = Weigh(delta, scale);
    }
}

void MorphTarget::Apply(std::span<MorphDelta> vertices, float weight) const
{
    for (std::size_t i = 0; i < indices.size(); ++i) {
        if (indices[i] < vertices.size()) {
            MorphDelta& vertex = vertices[indices[i]];
            const MorphDelta delta = Weigh(deltas[i], weight);
            vertex.x = std::int16_t(vertex.x + delta.x);
            vertex.y = std::int16_t(vertex.y + delta.y);
            vertex.z = std::int16_t(vertex.z + delta.z);
        }
    }
}

bool MorphTarget::ReadBin(std::istream& in)
{
    name.ReadBin(in);
    const auto count = ReadBytes<std::uint16_t>(in);
    if (!in || CountBytesLeft(in) < count * std::uint64_t(kSmallestEntry)) {
        return false;
    }
    indices.resize(count);
    deltas.resize(count);
    for (std::uint16_t& index : indices) {
        ReadBytes(in, index);
    }
    for (MorphDelta& delta : deltas) {
        ReadBytes(in, delta);
    }
    return bool(in);
}
