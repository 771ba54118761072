#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/core/BFString.h"

#include <array>
#include <cstdint>
#include <vector>

class BFBinaryExchange;
class BFSimPortal;
class BFSimRoom;

constexpr std::uint16_t kMostEchoPresets = 128;

// A part of the map with its own background and echo. Transitions lie across a door or passage, with half of
// their length on either side.
struct SoundZone {
    BFBox box;
    BFString tone; // a stream; empty: none
    std::uint16_t reverb = 0;
    bool isTransition = false;
};

// What the listener hears of the zones that he is in.
struct SoundMix {
    const SoundZone *here = nullptr, *other = nullptr;
    float hereTone = 1, otherTone = 0; // levels
    float otherEcho = 0;               // its share
    bool isOutside = false;            // of all zones: these are the last ones
};

class SoundZones {
public:
    void Load(); // those of the mission
    void Load(std::vector<SoundZone> zones);
    void Clear();
    const SoundMix& Mix(const BFVector3& listener); // outside all zones the last one stays
    void Exchange(BFBinaryExchange& stream);        // that last one; it takes effect when they are loaded

private:
    struct Side {
        BFVector3 middle; // of the face
        const SoundZone* zone = nullptr;
        const BFSimRoom* room = nullptr;
    };
    struct Transition {
        const SoundZone* zone;
        float BFVector3::* axis; // along which one goes through
        std::array<Side, 2> sides;
        const BFSimPortal* door; // null: nothing ever shuts it
    };
    const SoundZone* FindNearest(const BFVector3& point) const;
    const SoundZone* FindPlainZone(const BFVector3& point) const; // null unless there is just one
    void AddTransition(const SoundZone& zone);
    void MixTransition(const Transition& transition, const BFVector3& listener);

    std::vector<SoundZone> mZones;
    std::vector<Transition> mTransitions;
    SoundMix mMix;
    std::int32_t mSavedZone = -1; // in the order of the mission
    bool mHasStarted = false;     // somewhere in a match
    bool mIsCrowded = false;      // where more zones meet than can be mixed
};
