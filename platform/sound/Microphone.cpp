/*
 * Records into a ring buffer that one thread fills and another reads. Hear appends bytes under the
 * mutex, GetCursor copies the ring and reports where the sound ends, and Lock hands out parts of
 * that copy. The manual microphone gets its sound from Feed; the SDL one gets it from the device's
 * callback and ignores Feed.
 */
#include "platform/sound/Microphone.h"

#include "platform/sound/SdlAudioDevice.h"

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
        // Old bytes stay in the ring; only the cursor goes back to 0.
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
        // Lock's spans point into this copy, so the caller can read them without the mutex while
        // new sound arrives.
        mShown = mHeard;
        // The count itself never wraps: 280 bytes in a ring of 200 put the cursor at 80.
        byte = mArrived % mHeard.size();
        return true;
    }

    std::array<std::span<const std::byte>, 2> Lock(std::size_t from, std::size_t bytes) override
    {
        assert(from < mShown.size() && bytes <= mShown.size());
        const std::span<const std::byte> shown = mShown;
        // In a ring of 200, 120 bytes from 160 give 40 up to the end and 80 from the start.
        const std::size_t first = std::min(bytes, shown.size() - from);
        return {shown.subspan(from, first), shown.first(bytes - first)};
    }

    void Feed(std::span<const std::int16_t> samples) override { Hear(std::as_bytes(samples)); }

protected:
    void Hear(std::span<const std::byte> sound) // any thread
    {
        const std::scoped_lock lock(mMutex);
        // Sound that arrives while stopped is dropped, which matters because the device may stay
        // open after Stop.
        for (const std::byte value : mStarted ? sound : std::span<const std::byte>()) {
            mHeard[mArrived++ % mHeard.size()] = value;
        }
    }

private:
    std::mutex mMutex; // guards all but mShown, the caller's copy
    std::vector<std::byte> mHeard;
    std::size_t mArrived = 0;
    bool mStarted = false;
    std::vector<std::byte> mShown;
};

class SdlMicrophone final : public ManualMicrophone {
public:
    SdlMicrophone(int rate, std::size_t bytes) : ManualMicrophone(bytes), mRate(rate) {}

    static bool IsThere()
    {
        const SdlAudio audio;
        return audio && SDL_GetNumAudioDevices(1) > 0;
    }

    // Opens the microphone on the first start, so that players who never speak to the game aren't recorded.
    // It stays open, because opening takes several frames. SDL must not pause it: then it couldn't be closed
    // once its sound server has ended.
    bool Start() override
    {
        if (!mDevice.IsConnected() && !Reopen()) {
            return false;
        }
        // Comes before the device starts, so that its first sound isn't dropped.
        ManualMicrophone::Start();
        mDevice.Start();
        return true;
    }

    bool GetCursor(std::size_t& byte) override
    {
        // The cursor is filled in even when the device is gone, so sound recorded before that can
        // still be read.
        return ManualMicrophone::GetCursor(byte) && mDevice.IsConnected();
    }
    void Feed(std::span<const std::int16_t>) override {}

private:
    bool Reopen()
    {
        SDL_AudioSpec spec = {};
        spec.freq = mRate;
        spec.format = AUDIO_S16SYS;
        spec.channels = 1;
        // At 16000 Hz this asks for pieces of 16 ms, so that the cursor moves in small steps.
        spec.samples = 256;
        spec.userdata = this;
        spec.callback = [](void* self, Uint8* sound, int bytes) {
            static_cast<SdlMicrophone*>(self)->Hear(std::as_bytes(std::span(sound, std::size_t(bytes))));
        };
        return mDevice.Open(spec, true);
    }

    int mRate;
    // As a member of the derived class it is destroyed before the ring and the mutex, which its
    // callback uses.
    SdlAudioDevice mDevice;
};

} // namespace

std::unique_ptr<Microphone> Microphone::Open(std::string_view driver, int rate, std::size_t bytes)
{
    if (driver == "manual") {
        return std::make_unique<ManualMicrophone>(bytes);
    }
    auto microphone = std::make_unique<SdlMicrophone>(rate, bytes);
    return driver == "device" && SdlMicrophone::IsThere() ? std::move(microphone) : nullptr;
}

} // namespace snd
