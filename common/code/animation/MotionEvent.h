#pragma once

#include "common/code/core/BFString.h"

#include <memory>

struct MotionState;

// Somebody whom the events of his motions make do something.
class MotionEventContext {
public:
    virtual ~MotionEventContext() = default;
};

// What happens when a motion reaches a frame, such as a foot that meets the ground.
class MotionEvent {
public:
    virtual ~MotionEvent() = default;
    virtual void Fire(MotionEventContext& owner, const MotionState& state) const = 0;

    std::uint16_t mFrame = 0;
};

// Makes events from their names in files, such as "FootDown%1". Null for those that it does not know.
class MotionEventMaker {
public:
    virtual ~MotionEventMaker() = default;
    virtual std::unique_ptr<MotionEvent> Create(std::uint16_t frame, const BFString& entry) const = 0;
};
