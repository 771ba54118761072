#include "common/code/animation/AnimationClip.h"

#include "common/code/core/BFBinaryStream.h"

#include <algorithm>

namespace {

using Track = std::vector<AnimationKey>;

constexpr std::uint32_t kSmallestKey = 24; // type, word, time and a position

AnimationKey::Value Evaluate(const Track& keys, float time, std::uint32_t& found)
{
    if (!(time > keys.front().time)) {
        return keys.front().value;
    }
    if (!(time < keys.back().time)) {
        return keys.back().value;
    }
    const auto next = std::ranges::lower_bound(keys, time, {}, &AnimationKey::time);
    found = std::uint32_t(next - keys.begin());
    if (next->time == time) {
        return next->value;
    }
    const AnimationKey& key = keys[--found];
    return key.Interpolate((time - key.time) / (next->time - key.time), *next);
}

bool ReadTrack(std::istream& in, Track& keys, bool areRotations)
{
    keys.assign(ReadCount(in, kSmallestKey), {});
    const auto isRead = [&](AnimationKey& key) {
        return key.ReadBin(in) && key.IsRotation() == areRotations;
    };
    if (!in || !std::ranges::all_of(keys, isRead)) {
        keys.clear();
        return false;
    }
    AnimationKey::Prepare(keys);
    return true;
}

void WriteTrack(std::ostream& out, const Track& keys)
{
    WriteBytes(out, std::uint32_t(keys.size()));
    for (const AnimationKey& key : keys) {
        key.WriteBin(out);
    }
}

} // namespace

BFVector3 AnimationClip::EvaluatePosition(float time, std::uint32_t& found) const
{
    return Evaluate(positions, time, found).position;
}

BFQuaternion AnimationClip::EvaluateRotation(float time, std::uint32_t& found) const
{
    return Evaluate(rotations, time, found).rotation;
}

bool AnimationClip::ReadBin(std::istream& in)
{
    if (!ReadTrack(in, positions, false) || !ReadTrack(in, rotations, true)) {
        return false;
    }
    for (const Track& keys : {std::cref(positions), std::cref(rotations)}) {
        if (!keys.empty() && keys.front().type > AnimationKey::kRotation) { // static keys have no duration
            firstTime = std::min(firstTime, keys.front().time);
            lastTime = std::max(lastTime, keys.back().time);
        }
    }
    return true;
}

void AnimationClip::WriteBin(std::ostream& out) const
{
    WriteTrack(out, positions);
    WriteTrack(out, rotations);
}
