#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFSimRoom;

// What a person knows about someone or something: where it was, when, and how certain that is.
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

    std::int32_t mObject = -1; // noises have IDs of their own, below 0
    std::int32_t mCause = -1;  // equals mObject, except for a noise: its source
    BFVector3 mPosition;
    BFSimRoom* mRoom = nullptr; // only for noises
    float mTime = 0;            // when it was last sensed
    float mNoticeTime = 0;      // when it became news: reactions follow some time later
    float mLoudness = 0;        // only for noises, in percent
    Kind mKind = kNothing;
    Detail mDetail = kThing;
    std::uint8_t mConfidence = 0; // up to kCertain; never decreases
    std::uint8_t mParts = 0;      // bits of the six body points that are visible
    std::uint8_t mLists = 0;
    bool mIsHandled = false; // the agent has reacted to it; cleared by news
};
