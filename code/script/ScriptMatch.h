#pragma once

#include "code/script/ScriptCalls.h"

// Responses for matches: the goal zones of both sides, and the objectives.
void AssignMPGoalZone(ScriptArguments arguments);
void AddRivalryBomb(ScriptArguments arguments);
void AddRivalryUplink(ScriptArguments arguments);
void AddRivalryHostage(ScriptArguments arguments);
void AddCaptureObject(ScriptArguments arguments);
