#pragma once

#include "platform/sound/SdlAudioDevice.h"

#include <functional>
#include <memory>
#include <span>
#include <string>

namespace snd {

// The sound card. It requests each block on a thread of its own.
class SpeakerOutput {
public:
    using Fill = std::function<void(std::span<float> block)>;

    static std::string GetName(); // the default sound card; empty without one
    static int CountSpeakers();   // 1, 2, 4, 6 or 8
    // Null without a sound card. Silent until Start.
    static std::unique_ptr<SpeakerOutput> Open(int speakers, int rate, Fill fill);
    void Start() { mDevice.Start(); }
    bool IsConnected() const { return mDevice.IsConnected(); }

private:
    SpeakerOutput() = default;

    Fill mFill;
    SdlAudioDevice mDevice;
};

} // namespace snd
