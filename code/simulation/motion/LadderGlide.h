#pragma once

#include "common/code/animation/Skeleton.h"

#include <optional>

// People are placed in front of a ladder at once. This moves their body there smoothly.
class LadderGlide {
public:
    // The skeleton is still in the pose of the last frame. Does nothing if there was none, as after a load.
    void Begin(const SkeletonInstance& skeleton);
    // Call in each frame, with the new pose and the person's place in the world.
    void Update(SkeletonInstance& skeleton, const BonePlace& person, float seconds);

private:
    float mLeft = 0;                  // seconds
    std::optional<BonePlace> mHips;   // in the last frame, in world space
    BonePlace mFirstHips;             // when the glide began
    std::vector<BFQuaternion> mTurns; // of all bones at that time, relative to their parents
};
