#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFSimRoom;

// A place that the AI has reserved for a person.
struct HumanCover {
    bool mIsHeld = false, mPosture = false;
    BFVector3 mPlace;
    BFSimRoom* mRoom = nullptr;
    std::uint32_t mPoint = kNoPoint; // index within the room

    static constexpr std::uint32_t kNoPoint = 0xFFFFFFFF;
};
