#include "platform/sound/SdlAudioDevice.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace snd {

namespace {

std::vector<SdlAudioDevice*> sDevices;
std::optional<SdlAudio> sAlsa;
bool sWasOpen = false;

// PipeWire accepts connections before it has an output. Opening a card can then block for 30 seconds.
bool IsServerStarting()
{
    SDL_AudioSpec card;
    return SDL_GetCurrentAudioDriver() == std::string_view("pulseaudio") &&
           SDL_GetDefaultAudioInfo(nullptr, &card, 0) != 0;
}

} // namespace

SdlAudioDevice::SdlAudioDevice()
{
    sDevices.push_back(this);
}

SdlAudioDevice::~SdlAudioDevice()
{
    Close();
    std::erase(sDevices, this);
}

bool SdlAudioDevice::Open(const SDL_AudioSpec& spec, bool isMicrophone)
{
    Close();
    // SDL may share one connection to the sound server, and only renews it after all devices are closed.
    const bool isFirst = std::ranges::none_of(sDevices, &SdlAudioDevice::IsConnected);
    if (isFirst) {
        std::ranges::for_each(sDevices, &SdlAudioDevice::Close);
    }
    mAudio.emplace();
    if (*mAudio && SDL_GetCurrentAudioDriver() == std::string_view("alsa")) {
        sAlsa.emplace(); // stays up: ALSA has no server connection to renew, and ending it is slow (0.1 s)
    }
    // The game must not block while the server restarts. If another device is connected, the server is up.
    if (*mAudio && !(isFirst && sWasOpen && IsServerStarting())) {
        mID = SDL_OpenAudioDevice(nullptr, isMicrophone, &spec, nullptr, 0);
    }
    sWasOpen = sWasOpen || mID != 0;
    return mID != 0;
}

void SdlAudioDevice::Close()
{
    if (mID != 0) {
        SDL_CloseAudioDevice(mID);
        mID = 0;
    }
    mAudio.reset();
}

bool SdlAudioDevice::IsConnected() const
{
    return mID != 0 && SDL_GetAudioDeviceStatus(mID) != SDL_AUDIO_STOPPED;
}

} // namespace snd
