#pragma once

#include <cstdint>

// The menus' pieces of music. Each fades over from whatever plays, in seconds, unless it plays already.
void PlayShellMusic(float fade);          // of the main menu
void PlayMenuMusic(float fade);           // of most others
void PlayBriefingScreenMusic(float fade); // beside the briefing itself

// The way into a mission ends the music at once, with a sound.
inline constexpr std::int32_t kMissionStartSound = 0x560000;
void EndMusicWith(std::int32_t sound);
