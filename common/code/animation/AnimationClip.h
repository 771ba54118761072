#pragma once

#include "common/code/animation/AnimationKey.h"

#include <algorithm>
#include <limits>
#include <vector>

// Keys in the order of their times.
template <class Key> class AnimationTrack {
public:
    const std::vector<Key>& GetKeys() const { return mKeys; }

    // The place or rotation at that time; the track must have keys. Remembers the key that it found.
    typename Key::Value Evaluate(float time, std::uint32_t& found) const
    {
        if (!(time > mKeys.front().time)) {
            return mKeys.front().value;
        }
        if (!(time < mKeys.back().time)) {
            return mKeys.back().value;
        }
        const auto next = std::ranges::lower_bound(mKeys, time, {}, &Key::time);
        found = std::uint32_t(next - mKeys.begin());
        if (next->time == time) {
            return next->value;
        }
        const Key& key = mKeys[--found];
        return key.Interpolate((time - key.time) / (next->time - key.time), *next);
    }

    bool ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;

private:
    std::vector<Key> mKeys;
};

// How a node moves and turns. Either track may be empty.
struct AnimationClip {
    float firstTime = std::numeric_limits<float>::max(), lastTime = -firstTime;
    AnimationTrack<PositionKey> positions;
    AnimationTrack<RotationKey> rotations;

    bool ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;
};
