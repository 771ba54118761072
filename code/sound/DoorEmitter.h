#pragma once

#include "common/code/sound/SndEmitterRef.h"

#include <array>

class BFSimPortal;

// The sounds of one door, on both its sides: who is in either room hears the one beside him.
class DoorEmitter {
public:
    enum State { kSilent, kMoves, kShut, kUnlatches }; // the latch goes on while the leaf moves

    void Enter(State state, std::uint32_t material, const BFSimPortal* opening, const BFVector3& place);

private:
    using Sides = std::array<SndEmitterRef, 2>;

    State mState = kSilent;
    Sides mLeaf, mLatch;
};

std::int32_t GetDoorSoundEvent(std::uint32_t material, DoorEmitter::State state);
