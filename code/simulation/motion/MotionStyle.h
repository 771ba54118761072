#pragma once

#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/motion/MotionController.h"

struct MotionFacts;

// The handlers that a slot takes for this kind of person, as he stands and is armed now. What each of them is
// for, its controller knows.
MotionController::Handlers ChooseMotionHandlers(HumanMotionSlot slot, const MotionFacts& facts);

// The same for what a player sees of himself.
MotionController::Handlers ChooseMotionHandlers(ViewMotionSlot slot, const MotionFacts& facts);
