#pragma once

#include "platform/sound/SdlAudio.h"

#include <functional>
#include <memory>
#include <span>
#include <string>

namespace snd {

// The sound card. It asks for the next block from a thread of its own.
class SpeakerOutput {
public:
    using Fill = std::function<void(std::span<float> block)>;

    static std::string GetName(); // of the default sound card; empty without one
    static int CountSpeakers();   // that it has: 1, 2, 4, 6 or 8
    // Null without a sound card. It is silent until it starts.
    static std::unique_ptr<SpeakerOutput> Open(int speakers, int rate, Fill fill);
    ~SpeakerOutput();
    void Start();
    bool IsConnected() const; // false: the card is gone, or its server was started anew

private:
    SpeakerOutput() = default;

    SdlAudio mAudio;
    Fill mFill;
    SDL_AudioDeviceID mDevice = 0;
};

} // namespace snd
