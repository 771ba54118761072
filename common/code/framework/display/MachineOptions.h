#pragma once

#include "common/code/framework/BFBaseOptions.h"

// What the options for pictures depend on, once there is a display.
BFBaseOptions::Hardware GetHardware();
