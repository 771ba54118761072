#pragma once

#include "common/code/animation/MotionBlendRequest.h"

#include <iosfwd>

// How far one play of a motion is. Layers use their states again and again.
struct MotionState {
    enum Flag : std::uint16_t { // saved games hold them
        kLoops = 1,
        kCountsLoops = 2,
        kPlaying = 4,
        kStartPending = 8,
        kFinished = 0x10,
        kReleased = 0x20, // free for another play
        kFadingIn = 0x40,
        kForward = 0x80,
        kSnaps = 0x100, // from one whole frame to the next
        kStops = 0x200,
        kHeld = 0x400,
        kHasJustStopped = 0x800,
        kMovesRoot = 0x1000
    };
    bool Has(int flag) const { return (flags & flag) != 0; }
    void Set(int flag, bool on = true) { flags = std::uint16_t(on ? flags | flag : flags & ~flag); }

    float GetWeight() const; // how much it hides of what lies below it
    void SetFromRequest(const MotionBlendRequest& request);
    void ReadBin(std::istream& in, bool isDisplacement); // the longer form
    void WriteBin(std::ostream& out, bool isDisplacement) const;

    std::uint16_t flags = kForward | kMovesRoot;
    float startFrame = 0, frame = 0, stopFrame = MotionBlendRequest::kNoStop;
    float fadeLength = 0, fadeElapsed = 0;
    float drive = 0; // how much it moves him against what lies below it: a tap does, though little is seen
    float speed = 1;
    std::uint16_t key = 0, nextKey = 0;
    float keyFraction = 0; // of the way between them
    std::int16_t nextEvent = 0;
    std::uint8_t priority = 0;
    std::int8_t loopCount = 0;

    // Of motions that move the person.
    std::uint8_t axisMask = 3;
    BFVector3 axisOverride, accumulated;
    std::uint16_t previousKey = 0;
    float previousFrame = 0;
};
