#include "platform/sound/SpeakerOutput.h"

namespace snd {

namespace {

struct Card {
    std::string name;
    int speakers = 0;
};

Card GetDefaultCard()
{
    const SdlAudio audio;
    Card card;
    if (!audio) {
        return card;
    }
    char* name = nullptr;
    SDL_AudioSpec spec = {};
    if (SDL_GetDefaultAudioInfo(&name, &spec, 0) == 0) {
        card.name = name ? name : "";
        card.speakers = spec.channels;
        SDL_free(name);
    } else if (SDL_GetNumAudioDevices(0) > 0) { // not every sound system reports a default
        card.name = SDL_GetAudioDeviceName(0, 0);
    }
    return card;
}

} // namespace

std::string SpeakerOutput::GetName()
{
    return GetDefaultCard().name;
}

int SpeakerOutput::CountSpeakers()
{
    const int speakers = GetDefaultCard().speakers;
    return speakers == 1 || speakers == 4 || speakers == 6 || speakers == 8 ? speakers : 2;
}

std::unique_ptr<SpeakerOutput> SpeakerOutput::Open(int speakers, int rate, Fill fill)
{
    std::unique_ptr<SpeakerOutput> output(new SpeakerOutput);
    output->mFill = std::move(fill);
    SDL_AudioSpec spec = {};
    spec.freq = rate;
    spec.format = AUDIO_F32SYS;
    spec.channels = std::uint8_t(speakers);
    spec.samples = 1024;
    spec.userdata = output.get();
    spec.callback = [](void* self, Uint8* block, int bytes) {
        const std::size_t count = std::size_t(bytes) / sizeof(float);
        static_cast<SpeakerOutput*>(self)->mFill({reinterpret_cast<float*>(block), count});
    };
    return output->mDevice.Open(spec, false) ? std::move(output) : nullptr;
}

} // namespace snd
