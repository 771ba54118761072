#pragma once

#include "common/code/animation/MotionBlendRequest.h"

#include <iosfwd>

// The progress of a playing motion.
struct MotionState {
    enum Flag : std::uint16_t { // stored in saved games
        kLoops = 1,
        kCountsLoops = 2,
        kPlaying = 4,
        kStartPending = 8,
        kFinished = 0x10,
        kReleased = 0x20, // unused
        kFadingIn = 0x40,
        kForward = 0x80,
        kSnaps = 0x100, // steps from one whole frame to the next
        kStops = 0x200,
        kHeld = 0x400,
        kHasJustStopped = 0x800,
        kMovesRoot = 0x1000
    };
    bool Has(int flag) const { return (flags & flag) != 0; }
    void Set(int flag, bool on = true) { flags = std::uint16_t(on ? flags | flag : flags & ~flag); }

    float GetWeight() const; // how much this motion covers those below it
    void SetFromRequest(const MotionBlendRequest& request);
    void ReadBin(std::istream& in, bool isDisplacement); // displacement motions store more fields
    void WriteBin(std::ostream& out, bool isDisplacement) const;

    std::uint16_t flags = kForward | kMovesRoot;
    float startFrame = 0, frame = 0, stopFrame = MotionBlendRequest::kNoStop;
    float fadeLength = 0, fadeElapsed = 0;
    float drive = 0; // root velocity weight; full after a stop, so that a short tap still moves the person
    float speed = 1;
    std::uint16_t key = 0, nextKey = 0;
    float keyFraction = 0; // progress between the two: 0 at key, 1 at nextKey
    std::int16_t nextEvent = 0;
    std::uint8_t priority = 0;
    std::int8_t loopCount = 0;

    // Displacement motions only.
    std::uint8_t axisMask = 3;
    BFVector3 axisOverride, accumulated;
    std::uint16_t previousKey = 0;
    float previousFrame = 0;
};
