#pragma once

#include "code/simulation/motion/HumanMotionSlot.h"

#include <cstdint>

struct MotionFacts;

// The number of the handler that a slot takes for this kind of person, as he stands and walks now; 0: none.
std::uint16_t ChooseMotionHandler(HumanMotionSlot slot, const MotionFacts& facts);
