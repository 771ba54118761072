#include "common/code/animation/AnimationKey.h"

#include "common/code/core/BFBinaryStream.h"

#include <array>

// Kochanek-Bartels tangents. At both ends the track is extended in a straight line.
void AnimationKey::Prepare(std::span<AnimationKey> track)
{
    if (track.size() < 2 || track.front().type != kSpline) {
        return;
    }
    for (std::size_t i = 0; i < track.size(); ++i) {
        AnimationKey& key = track[i];
        const auto wayTo = [&](std::size_t to) { return track[to].value.position - key.value.position; };
        const bool isFirst = i == 0, isLast = i + 1 == track.size();
        const BFVector3 next = isLast ? -wayTo(i - 1) : wayTo(i + 1);
        const BFVector3 previous = isFirst ? next : -wayTo(i - 1);
        const float tightness = (1 - key.tension) / 2;
        key.tangent = tightness * (1 + key.continuity) * (1 + key.bias) * previous +
                      tightness * (1 - key.continuity) * (1 - key.bias) * next;
    }
}

AnimationKey::Value AnimationKey::Interpolate(float fraction, const AnimationKey& next) const
{
    switch (type) {
    case kLine:
        return {(1 - fraction) * value.position + fraction * next.value.position, {}};
    case kTurn:
        return {{}, BFQuaternion::Slerp(value.rotation, next.value.rotation, fraction)};
    case kSpline: {
        const BFVector3 way = next.value.position - value.position;
        const BFVector3 a = tangent + next.tangent - 2 * way;
        const BFVector3 b = 3 * way - 2 * tangent - next.tangent;
        return {((fraction * a + b) * fraction + tangent) * fraction + value.position, {}};
    }
    default:
        return {};
    }
}

bool AnimationKey::ReadBin(std::istream& in)
{
    ReadBytes(in, type);
    ReadBytes(in, word);
    ReadBytes(in, time);
    ReadBytes(in, value.position);
    if (IsRotation()) {
        ReadBytes(in, value.rotation);
        if (!(value.rotation.Dot(value.rotation) > 0)) {
            return false; // a zero quaternion can't be normalised
        }
        value.rotation.Normalize();
    } else if (type == kSpline) {
        ReadBytes(in, tension);
        ReadBytes(in, continuity);
        ReadBytes(in, bias);
    }
    return in && type >= kPosition && type <= kSpline;
}

void AnimationKey::WriteBin(std::ostream& out) const
{
    WriteBytes(out, type);
    WriteBytes(out, word);
    WriteBytes(out, time);
    WriteBytes(out, value.position);
    if (IsRotation()) {
        WriteBytes(out, value.rotation);
    } else if (type == kSpline) {
        WriteBytes(out, std::array{tension, continuity, bias});
    }
}
