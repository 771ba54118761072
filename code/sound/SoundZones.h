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

// A part of the map with its own background sound and reverb. Transition zones lie across a door or passage,
// with half of their length on either side.
struct SoundZone {
    BFBox box;
    BFString tone; // a stream; empty: none
    std::uint16_t reverb = 0;
    bool isTransition = false;
};

// The mix of the zones where the listener is.
struct SoundMix {
    const SoundZone *here = nullptr, *other = nullptr;
    float hereTone = 1, otherTone = 0; // levels
    float otherEcho = 0;               // share of the other zone's reverb
    bool isOutside = false;            // outside all zones: the last ones are kept
};

class SoundZones {
public:
    void Load(); // loads the zones of the mission
    void Load(std::vector<SoundZone> zones);
    void Clear();
    const SoundMix& Mix(const BFVector3& listener); // outside all zones, the last mix is kept
    void Exchange(BFBinaryExchange& stream);        // the last zone; a loaded one takes effect in Load

private:
    struct Side {
        BFVector3 middle; // centre of the face
        const SoundZone* zone = nullptr;
        const BFSimRoom* room = nullptr;
    };
    struct Transition {
        const SoundZone* zone;
        float BFVector3::* axis; // the direction of the passage
        std::array<Side, 2> sides;
        const BFSimPortal* door; // null: always open
    };
    const SoundZone* FindNearest(const BFVector3& point) const;
    const SoundZone* FindPlainZone(const BFVector3& point) const; // null unless exactly one
    void AddTransition(const SoundZone& zone);
    void MixTransition(const Transition& transition, const BFVector3& listener);

    std::vector<SoundZone> mZones;
    std::vector<Transition> mTransitions;
    SoundMix mMix;
    std::int32_t mSavedZone = -1; // index in the mission; -1: none
    bool mHasStarted = false;     // a match began outside all zones
    bool mIsCrowded = false;      // more than two zones overlap here; already logged
};
