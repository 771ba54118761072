#pragma once

#include "platform/sound/BankFile.h"
#include "platform/sound/SoundDevice.h"

#include <atomic>
#include <mutex>

namespace snd {

class MixerDevice;

// Reads a stream from disk, piece by piece. The game and the worker share ownership, so the game can drop a
// stream without waiting.
class StreamFeed {
public:
    StreamFeed(MixerDevice& device, const std::string& path, std::uint32_t mode, int milliseconds);

    void Work(); // opens the file or another substream, then keeps the channel supplied
    OpenState GetState() const { return mState; }
    int CountSubStreams() const { return mState == Ready ? int(mFile->members.size()) : 0; }
    bool SelectSubStream(int index);
    bool SetStart(std::uint32_t bytes);
    int Play(); // returns the channel
    int GetChannel() const { return mChannel; }

private:
    bool ReadPiece(bool loop); // true for the last piece
    void SoftenStart(int channels);

    MixerDevice& mDevice;
    const std::string mPath;
    const bool mFlat;
    const bool mLoop;
    const int mMilliseconds; // read ahead
    std::atomic<OpenState> mState = Opening;
    std::atomic<int> mSubStream = 0;

    std::mutex mMutex; // guards the members below; mFile doesn't change once the state is Ready
    std::shared_ptr<const BankFile> mFile;
    std::unique_ptr<SampleDecoder> mDecoder;
    std::int64_t mStart = 0; // first frame to play
    bool mIsNew = false;     // a new channel has begun: the decoder must seek to mStart
    std::atomic<int> mChannel = kNoChannel;
    std::vector<std::int16_t> mPiece;
};

class FileStream final : public Stream {
public:
    FileStream(MixerDevice& device, std::shared_ptr<StreamFeed> feed)
        : mDevice(device), mFeed(std::move(feed))
    {
    }
    ~FileStream() override;

    StreamFeed& GetFeed() { return *mFeed; }
    OpenState GetState() const override { return mFeed->GetState(); }
    int CountSubStreams() const override { return mFeed->CountSubStreams(); }
    bool SelectSubStream(int index) override { return mFeed->SelectSubStream(index); }
    bool SetStart(std::uint32_t bytes) override { return mFeed->SetStart(bytes); }

private:
    MixerDevice& mDevice;
    std::shared_ptr<StreamFeed> mFeed;
};

} // namespace snd
