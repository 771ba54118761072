#pragma once

#include "platform/sound/SdlAudio.h"

#include <optional>

namespace snd {

// The default sound card or microphone. Its callback runs on a thread of its own.
class SdlAudioDevice {
public:
    SdlAudioDevice();
    ~SdlAudioDevice();
    SdlAudioDevice(const SdlAudioDevice&) = delete;
    SdlAudioDevice& operator=(const SdlAudioDevice&) = delete;

    bool Open(const SDL_AudioSpec& spec, bool isMicrophone); // closes an open device first
    void Start() { SDL_PauseAudioDevice(mID, 0); }
    bool IsConnected() const; // false once the device is gone or its sound server has restarted

private:
    void Close();

    std::optional<SdlAudio> mAudio;
    SDL_AudioDeviceID mID = 0;
};

} // namespace snd
