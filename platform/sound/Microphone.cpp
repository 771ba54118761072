#include "platform/sound/Microphone.h"

#include "platform/sound/SdlAudio.h"

#include <algorithm>
#include <cassert>
#include <mutex>
#include <vector>

namespace snd {

namespace {

class ManualMicrophone : public Microphone {
public:
    explicit ManualMicrophone(std::size_t bytes) : mHeard(bytes), mShown(bytes) {}

    bool Start() override
    {
        const std::scoped_lock lock(mMutex);
        mArrived = 0;
        return mStarted = true;
    }

    void Stop() override
    {
        const std::scoped_lock lock(mMutex);
        mStarted = false;
    }

    bool GetCursor(std::size_t& byte) override
    {
        const std::scoped_lock lock(mMutex);
        mShown = mHeard;
        byte = mArrived % mHeard.size();
        return true;
    }

    std::array<std::span<const std::byte>, 2> Lock(std::size_t from, std::size_t bytes) override
    {
        assert(from < mShown.size() && bytes <= mShown.size());
        const std::span<const std::byte> shown = mShown;
        const std::size_t first = std::min(bytes, shown.size() - from);
        return {shown.subspan(from, first), shown.first(bytes - first)};
    }

    void Feed(std::span<const std::int16_t> samples) override { Hear(std::as_bytes(samples)); }

protected:
    void Hear(std::span<const std::byte> sound) // any thread
    {
        const std::scoped_lock lock(mMutex);
        for (const std::byte value : mStarted ? sound : std::span<const std::byte>()) {
            mHeard[mArrived++ % mHeard.size()] = value;
        }
    }

private:
    std::mutex mMutex; // of all but the copy that the caller looks at
    std::vector<std::byte> mHeard;
    std::size_t mArrived = 0;
    bool mStarted = false;
    std::vector<std::byte> mShown;
};

class SdlMicrophone final : public ManualMicrophone {
public:
    SdlMicrophone(int rate, std::size_t bytes) : ManualMicrophone(bytes), mRate(rate) {}
    ~SdlMicrophone() override { Close(); }

    bool IsThere() const { return mAudio && SDL_GetNumAudioDevices(1) > 0; }

    // The first start opens it: nobody is listened to who never speaks to the game. From then on it only
    // pauses, because opening takes several frames.
    bool Start() override
    {
        if (!IsConnected() && !Reopen()) {
            return false;
        }
        SDL_PauseAudioDevice(mDevice, 0);
        return ManualMicrophone::Start();
    }

    void Stop() override
    {
        ManualMicrophone::Stop();
        SDL_PauseAudioDevice(mDevice, 1);
    }

    bool GetCursor(std::size_t& byte) override { return ManualMicrophone::GetCursor(byte) && IsConnected(); }
    void Feed(std::span<const std::int16_t>) override {}

private:
    bool IsConnected() const
    {
        return mDevice != 0 && SDL_GetAudioDeviceStatus(mDevice) != SDL_AUDIO_STOPPED;
    }

    bool Reopen()
    {
        Close();
        SDL_AudioSpec spec = {};
        spec.freq = mRate;
        spec.format = AUDIO_S16SYS;
        spec.channels = 1;
        spec.samples = 256;
        spec.userdata = this;
        spec.callback = [](void* self, Uint8* sound, int bytes) {
            static_cast<SdlMicrophone*>(self)->Hear(std::as_bytes(std::span(sound, std::size_t(bytes))));
        };
        mDevice = SDL_OpenAudioDevice(nullptr, 1, &spec, nullptr, 0);
        return mDevice != 0;
    }

    void Close()
    {
        if (mDevice != 0) {
            SDL_CloseAudioDevice(mDevice);
        }
    }

    SdlAudio mAudio;
    int mRate;
    SDL_AudioDeviceID mDevice = 0;
};

} // namespace

std::unique_ptr<Microphone> Microphone::Open(std::string_view driver, int rate, std::size_t bytes)
{
    if (driver == "manual") {
        return std::make_unique<ManualMicrophone>(bytes);
    }
    auto microphone = std::make_unique<SdlMicrophone>(rate, bytes);
    return driver == "device" && microphone->IsThere() ? std::move(microphone) : nullptr;
}

} // namespace snd
