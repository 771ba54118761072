#pragma once

#include "common/code/core/records/DataRecord.h"
#include "tools/makedata/people/Body.h"

#include <vector>

// A walk of two steps that goes on for ever, as motions.xml describes it. What the feet do follows from its
// speed and rhythm; the hips are as high as the standing leg lets them.
struct Gait : DataRecord<Gait> {
    static const Form<Gait> kForm;
    enum class Way : std::uint32_t { Forward, Left, Back, Right };

    Way mWay = Way::Forward;
    float mSpeed = 1.5f;                  // in a second
    float mTurn = 0;                      // to the left in a second, for who steps on the spot
    float mSeconds = 1;                   // of both steps
    float mGround = 0.62f;                // the part of them that a foot stands
    float mWidth = 0.2f;                  // between the feet
    float mLift = 0.09f;                  // of the feet
    float mStrike = 0.35f, mPush = 0.75f; // toes up when a foot lands, heel up when it leaves
    float mKick = 0;                      // heel up behind the body
    float mHeight = 0.955f;               // of the hips at most,
    float mBob = 0;                       // and what they gain in the air
    float mLean = 0.04f, mHunch = 0.06f;  // of hips and chest
    float mSwing = 0.1f;                  // of the hips, to the sides
    float mSway = 0.02f;                  // of the body over the standing foot
    float mArms = 0;                      // their swing; 0: they hold a rifle
};
template <> inline constexpr Vocabulary kVocabulary<Gait::Way> = {{"forward", "left", "back", "right"}};

std::vector<Posture> MakeCycle(const Gait& gait, int count); // the left foot lands first
