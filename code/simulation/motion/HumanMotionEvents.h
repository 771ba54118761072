#pragma once

#include "common/code/animation/MotionEvent.h"

// Creates the events in people's motions, such as footsteps.
const MotionEventMaker& GetHumanMotionEvents();
