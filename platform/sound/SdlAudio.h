#pragma once

#include <SDL2/SDL.h>

namespace snd {

// SDL's sound part is up as long as somebody holds one of these.
class SdlAudio {
public:
    SdlAudio() : mReady(SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
    {
        if (mReady) { // stay with it: another one could take the card from a sound server that starts anew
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
