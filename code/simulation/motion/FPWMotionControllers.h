#pragma once

#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/motion/MotionController.h"

#include <memory>

class FPWMotionControlMixer;

std::unique_ptr<MotionController> MakeViewMotionController(FPWMotionControlMixer& mixer, ViewMotionSlot slot);
