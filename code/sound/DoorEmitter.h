#pragma once

#include "common/code/sound/SndEmitterRef.h"

#include <array>

class BFSimPortal;

// The sounds of one door. They play on both sides of it, so that each room hears the near one.
class DoorEmitter {
public:
    enum State { kSilent, kMoves, kShut, kUnlatches }; // the latch stays audible while the leaf moves

    void Enter(State state, std::uint32_t material, const BFSimPortal* opening, const BFVector3& place);

private:
    using Sides = std::array<SndEmitterRef, 2>;

    State mState = kSilent;
    Sides mLeaf, mLatch;
};

std::int32_t GetDoorSoundEvent(std::uint32_t material, DoorEmitter::State state);
