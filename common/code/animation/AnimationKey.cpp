#include "common/code/animation/AnimationKey.h"

#include "common/code/core/BFBinaryStream.h"

#include <array>

// Tangents after Kochanek and Bartels. At the ends the track goes on as it came.
void PositionKey::Prepare(std::span<PositionKey> track)
{
    if (track.size() < 2 || track.front().type != kSpline) {
        return;
    }
    for (std::size_t i = 0; i < track.size(); ++i) {
        PositionKey& key = track[i];
        const bool isFirst = i == 0, isLast = i + 1 == track.size();
        const BFVector3 next = isLast ? key.value - track[i - 1].value : track[i + 1].value - key.value;
        const BFVector3 previous = isFirst ? next : key.value - track[i - 1].value;
        const float tightness = (1 - key.tension) / 2;
        key.tangent = tightness * (1 + key.continuity) * (1 + key.bias) * previous +
                      tightness * (1 - key.continuity) * (1 - key.bias) * next;
    }
}

BFVector3 PositionKey::Interpolate(float fraction, const PositionKey& next) const
{
    switch (type) {
    case kLine:
        return (1 - fraction) * value + fraction * next.value;
    case kSpline: {
        const BFVector3 way = next.value - value;
        const BFVector3 a = tangent + next.tangent - 2 * way;
        const BFVector3 b = 3 * way - 2 * tangent - next.tangent;
        return ((fraction * a + b) * fraction + tangent) * fraction + value;
    }
    case kNothing:
        break;
    }
    return {};
}

bool PositionKey::ReadBin(std::istream& in)
{
    ReadBytes(in, type);
    ReadBytes(in, word);
    ReadBytes(in, time);
    ReadBytes(in, value);
    if (type == kSpline) {
        ReadBytes(in, tension);
        ReadBytes(in, continuity);
        ReadBytes(in, bias);
    }
    return in && (type == kNothing || type == kLine || type == kSpline);
}

void PositionKey::WriteBin(std::ostream& out) const
{
    WriteBytes(out, type);
    WriteBytes(out, word);
    WriteBytes(out, time);
    WriteBytes(out, value);
    if (type == kSpline) {
        WriteBytes(out, std::array{tension, continuity, bias});
    }
}

BFQuaternion RotationKey::Interpolate(float fraction, const RotationKey& next) const
{
    return type == kTurn ? BFQuaternion::Slerp(value, next.value, fraction) : BFQuaternion();
}

bool RotationKey::ReadBin(std::istream& in)
{
    ReadBytes(in, type);
    ReadBytes(in, word);
    ReadBytes(in, time);
    ReadBytes(in, axis);
    ReadBytes(in, value);
    if (!(value.Dot(value) > 0)) {
        return false; // no rotation at all
    }
    value.Normalize();
    return in && (type == kNothing || type == kTurn);
}

void RotationKey::WriteBin(std::ostream& out) const
{
    WriteBytes(out, type);
    WriteBytes(out, word);
    WriteBytes(out, time);
    WriteBytes(out, axis);
    WriteBytes(out, value);
}
