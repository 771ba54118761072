#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFSimRoom;

// What a person knows of somebody or something: where it was, when, and how well he knows.
struct Awareness {
    enum Kind : std::uint8_t { kNothing, kRemembered, kReported, kHeard, kSeen = 5, kIdentified };
    enum Detail : std::uint8_t {
        kThing,
        kHuman,
        kExplosion = 3,
        kThrownThing,
        kShot,
        kNearMiss = 7,
        kMovedDoor,
        kBody
    };
    static constexpr std::uint8_t kCertain = 2;
    enum List : std::uint8_t { kInSight = 1, kNoises = 2, kInFullSight = 4 };

    bool IsSighting() const { return mKind >= kSeen; }
    bool IsNoise() const { return IsIn(kNoises); }
    bool IsIn(List list) const { return (mLists & list) != 0; }

    std::int32_t mObject = -1; // a noise has a number of its own, below 0
    std::int32_t mCause = -1;  // the same object; of a noise who made it
    BFVector3 mPosition;
    BFSimRoom* mRoom = nullptr; // of a noise
    float mTime = 0;            // when it was last sensed
    float mNoticeTime = 0;      // since when it is news: reactions are due some time after
    float mLoudness = 0;        // of a noise, in percent
    Kind mKind = kNothing;
    Detail mDetail = kThing;
    std::uint8_t mConfidence = 0; // up to kCertain; only grows
    std::uint8_t mParts = 0;      // a bit for each of the six points of a body that are seen
    std::uint8_t mLists = 0;
    bool mIsHandled = false; // the agent has dealt with it; news clear this
};
