#pragma once

#include "code/script/ScriptCalls.h"

// What the scripts of matches say: where each side has its zone, and what there is to win.
void AssignMPGoalZone(ScriptArguments arguments);
void AddRivalryBomb(ScriptArguments arguments);
void AddRivalryUplink(ScriptArguments arguments);
void AddRivalryHostage(ScriptArguments arguments);
void AddCaptureObject(ScriptArguments arguments);
