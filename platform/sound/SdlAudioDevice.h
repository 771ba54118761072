#pragma once

#include "platform/sound/SdlAudio.h"

#include <optional>

namespace snd {

// The default sound card or microphone, which wants or brings sound on a thread of its own.
class SdlAudioDevice {
public:
    SdlAudioDevice();
    ~SdlAudioDevice();
    SdlAudioDevice(const SdlAudioDevice&) = delete;
    SdlAudioDevice& operator=(const SdlAudioDevice&) = delete;

    bool Open(const SDL_AudioSpec& spec, bool isMicrophone); // again, if it was open
    void Start() { SDL_PauseAudioDevice(mID, 0); }
    bool IsConnected() const; // false: it is gone, or its server was started anew

private:
    void Close();

    std::optional<SdlAudio> mAudio;
    SDL_AudioDeviceID mID = 0;
};

} // namespace snd
