#pragma once

#include "code/script/ScriptCalls.h"

// Responses for objects, zones, the camera, texts and sounds.
void SetSecurityCamera(std::uint16_t message, ScriptArguments arguments);
void FuseDoor(ScriptArguments arguments);
void BoardHelicopter(ScriptArguments arguments);
void StartEffect(ScriptArguments arguments);
void MoveZone(ScriptArguments arguments);
void SetZoneFlags(ScriptArguments arguments);
void ExecuteConsoleLine(ScriptArguments arguments);
void PlayCameraPath(ScriptArguments arguments);
void SetCinematic(ScriptArguments arguments);
void FadeScreen(ScriptArguments arguments);
void ShowHint(ScriptArguments arguments);
void ShowCaption(ScriptArguments arguments);
void PlayScriptSound(ScriptArguments arguments);
void PlaySoundStream(ScriptArguments arguments);
void StopSoundStream(ScriptArguments arguments);
void LinkSoundToObject(ScriptArguments arguments);
void PlaySoundFromActor(ScriptArguments arguments);
void PlaySoundStreamFromActor(ScriptArguments arguments);
