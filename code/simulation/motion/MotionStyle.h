#pragma once

#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/motion/MotionController.h"

struct MotionFacts;

// The handlers of a slot for this kind of person, depending on stance, weapon and so on. The slot's
// controller defines what each of them is for.
MotionController::Handlers ChooseMotionHandlers(HumanMotionSlot slot, const MotionFacts& facts);

// The handlers of a slot in first-person view.
MotionController::Handlers ChooseMotionHandlers(ViewMotionSlot slot, const MotionFacts& facts);
