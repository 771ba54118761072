#pragma once

#include "common/code/framework/BFBaseOptions.h"

// The hardware that the default graphics options depend on. Needs an initialised display.
BFBaseOptions::Hardware GetHardware();
