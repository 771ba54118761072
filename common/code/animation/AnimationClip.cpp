#include "common/code/animation/AnimationClip.h"

#include "common/code/core/BFBinaryStream.h"

namespace {

constexpr std::uint32_t kSmallestKey = 24; // type, word, time and a position

template <class Key> void Widen(AnimationClip& clip, const std::vector<Key>& keys)
{
    if (!keys.empty() && keys.front().type != Key::kNothing) {
        clip.firstTime = std::min(clip.firstTime, keys.front().time);
        clip.lastTime = std::max(clip.lastTime, keys.back().time);
    }
}

} // namespace

template <class Key> bool AnimationTrack<Key>::ReadBin(std::istream& in)
{
    mKeys.assign(ReadCount(in, kSmallestKey), {});
    const bool isRead = in && std::ranges::all_of(mKeys, [&](Key& key) { return key.ReadBin(in); });
    if (!isRead) {
        mKeys.clear();
    }
    Key::Prepare(mKeys);
    return isRead;
}

template <class Key> void AnimationTrack<Key>::WriteBin(std::ostream& out) const
{
    WriteBytes(out, std::uint32_t(mKeys.size()));
    for (const Key& key : mKeys) {
        key.WriteBin(out);
    }
}

bool AnimationClip::ReadBin(std::istream& in)
{
    if (!positions.ReadBin(in) || !rotations.ReadBin(in)) {
        return false;
    }
    Widen(*this, positions.GetKeys());
    Widen(*this, rotations.GetKeys());
    return true;
}

void AnimationClip::WriteBin(std::ostream& out) const
{
    positions.WriteBin(out);
    rotations.WriteBin(out);
}
