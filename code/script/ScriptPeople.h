#pragma once

#include "code/script/ScriptCalls.h"

// Responses and queries about people and their teams.
void SpawnTeam(ScriptArguments arguments);
void SetTeamPlan(ScriptArguments arguments);
void SetActorPlan(ScriptArguments arguments);
void SwitchTeamAI(ScriptArguments arguments, bool isOn);
void ToggleAIAwareness(ScriptArguments arguments);
void DisableSquadAI(ScriptArguments arguments);
void FireAtLocation(ScriptArguments arguments);
void TeamChaseTarget(ScriptArguments arguments);
void PlatoonChaseTarget(ScriptArguments arguments);
void TeamPushTarget(ScriptArguments arguments);
void SetHostageState(ScriptArguments arguments);
void SetInvincibility(ScriptArguments arguments);
void TeleportActor(ScriptArguments arguments);
void SlideDownRope(ScriptArguments arguments);
void TogglePlatoonCinematic(ScriptArguments arguments);
bool HasHeardRecentNoise(std::int32_t team);
