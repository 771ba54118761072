#pragma once

// The menus' pieces of music. Each fades over from whatever plays, in seconds, unless it plays already.
void PlayShellMusic(float fade);
void PlayBriefingMusic(float fade);
void PlayMissionMusic(float fade); // beside the briefing itself
