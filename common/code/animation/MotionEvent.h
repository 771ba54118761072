#pragma once

#include "common/code/core/BFString.h"

#include <memory>

struct MotionState;

// What motion events act on, such as the person who is animated.
class MotionEventContext {
public:
    virtual ~MotionEventContext() = default;
};

// Something that happens when a motion reaches a frame, such as a footstep.
class MotionEvent {
public:
    virtual ~MotionEvent() = default;
    virtual void Fire(MotionEventContext& owner, const MotionState& state) const = 0;

    std::uint16_t mFrame = 0;
};

// Creates events from their names in files, such as "FootDown%1". Returns null for unknown names.
class MotionEventMaker {
public:
    virtual ~MotionEventMaker() = default;
    virtual std::unique_ptr<MotionEvent> Create(std::uint16_t frame, const BFString& entry) const = 0;
};
