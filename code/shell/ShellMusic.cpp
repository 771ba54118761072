/*
 * Asks the sound manager for one of three named pieces, or ends the music with a sound; without a
 * sound manager, these calls do nothing.
 */
#include "code/shell/ShellMusic.h"

#include "common/code/sound/SndMgr.h"

namespace {

void Play(bool (SndMgr::*isPlaying)() const, const char* name, float fade)
{
    // Leaving a playing piece alone keeps it from starting over when menus that share it follow
    // each other.
    if (SndMgr* const sound = SndMgr::Get(); sound && !(sound->*isPlaying)()) {
        sound->StopMusic(fade);
        sound->PlayMusic(name, fade);
    }
}

} // namespace

void PlayShellMusic(float fade)
{
    Play(&SndMgr::IsShellMusicPlaying, "music_shell", fade);
}

void PlayMenuMusic(float fade)
{
    Play(&SndMgr::IsJazzedMusicPlaying, "music_briefing_jazzed", fade);
}

void PlayBriefingScreenMusic(float fade)
{
    Play(&SndMgr::IsBriefingMusicPlaying, "music_briefing", fade);
}

void EndMusicWith(std::int32_t sound)
{
    if (SndMgr* const manager = SndMgr::Get()) {
        manager->StopMusic(0);
        manager->PlaySound(sound);
    }
}
