#pragma once

#include <cstdint>

// Music of the menus. Cross-fades to the piece in the given number of seconds, unless it is already playing.
void PlayShellMusic(float fade);          // main menu
void PlayMenuMusic(float fade);           // most other menus
void PlayBriefingScreenMusic(float fade); // briefing and mission browser

// Starting a mission stops the music at once and plays a sound.
inline constexpr std::int32_t kMissionStartSound = 0x560000;
void EndMusicWith(std::int32_t sound);
