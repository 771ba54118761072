#pragma once

#include <SDL2/SDL.h>

namespace snd {

// Keeps SDL's audio subsystem running while at least one of these exists.
class SdlAudio {
public:
    SdlAudio() : mReady(SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
    {
        if (mReady) { // keep this driver: another could take the card from a restarting sound server
            SDL_SetHint(SDL_HINT_AUDIODRIVER, SDL_GetCurrentAudioDriver());
        }
    }
    ~SdlAudio()
    {
        if (mReady) {
            SDL_QuitSubSystem(SDL_INIT_AUDIO);
        }
    }
    SdlAudio(const SdlAudio&) = delete;
    SdlAudio& operator=(const SdlAudio&) = delete;
    explicit operator bool() const { return mReady; }

private:
    bool mReady;
};

} // namespace snd
