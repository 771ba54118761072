#pragma once

#include "common/code/core/records/DataRecord.h"
#include "tools/makedata/people/Body.h"

#include <vector>

// A looping walk of two steps, as motions.xml describes it. The movement of the feet follows from speed and
// rhythm; the hips are as high as the standing leg allows.
struct Gait : DataRecord<Gait> {
    static const Form<Gait> kForm;
    enum class Way : std::uint32_t { Forward, Left, Back, Right };

    Way mWay = Way::Forward;
    float mSpeed = 1.5f;                  // metres a second
    float mTurn = 0;                      // turning on the spot: radians a second to the left
    float mSeconds = 1;                   // duration of both steps together
    float mGround = 0.62f;                // fraction of mSeconds for which a foot stands
    float mWidth = 0.2f;                  // distance between the feet
    float mLift = 0.09f;                  // height of the steps
    float mStrike = 0.35f, mPush = 0.75f; // toes up when a foot lands, heel up when it leaves
    float mKick = 0;                      // heel up behind the body
    float mHeight = 0.955f;               // height of the hips, unless the standing leg lowers them
    float mBob = 0;                       // how far the hips rise and fall with each step
    float mLean = 0.04f, mHunch = 0.06f;  // how far hips and chest lean forward
    float mSwing = 0.1f;                  // how far the hips turn with each step
    float mSway = 0.02f;                  // how far the body moves over the standing foot
    float mArms = 0;                      // how far they swing; 0: they hold a rifle
};
template <> inline constexpr Vocabulary kVocabulary<Gait::Way> = {{"forward", "left", "back", "right"}};

std::vector<Posture> MakeCycle(const Gait& gait, int count); // the left foot lands first
