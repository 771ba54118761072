#include "common/code/animation/MorphTarget.h"

#include "common/code/core/BFBinaryStream.h"

namespace {

constexpr std::uint32_t kSmallestEntry = 8; // an index and a delta

MorphDelta Weigh(const MorphDelta& delta, float weight)
{
    return {ToFixedPart(weight * float(delta[0])), ToFixedPart(weight * float(delta[1])),
            ToFixedPart(weight * float(delta[2]))};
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
            for (std::size_t part = 0; part < delta.size(); ++part) {
                vertex[part] = std::int16_t(vertex[part] + delta[part]);
            }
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
