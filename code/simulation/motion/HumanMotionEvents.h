#pragma once

#include "common/code/animation/MotionEvent.h"

// Makes the events of people's motions.
const MotionEventMaker& GetHumanMotionEvents();
