#include "platform/sound/StreamFeed.h"

#include "platform/sound/MixerDevice.h"

#include <algorithm>
#include <utility>

namespace snd {

StreamFeed::StreamFeed(MixerDevice& device, const std::string& path, std::uint32_t mode, int milliseconds)
    : mDevice(device), mPath(path), mFlat((mode & (Soft2D | Hard2D)) != 0), mLoop((mode & LoopOn) != 0),
      mMilliseconds(milliseconds)
{
}

void StreamFeed::Work()
{
    const std::scoped_lock lock(mMutex);
    if (mState == Opening) {
        mFile = mFile ? mFile : BankFile::Open(mPath);
        mDecoder = mFile ? SampleDecoder::Open(*mFile, mSubStream) : nullptr;
        mStart = 0;
        mState = mDecoder ? Ready : Failed;
    }
    for (bool loop = false; mDevice.WantsPiece(mChannel, loop);) {
        const bool isFirst = std::exchange(mIsNew, false);
        if (isFirst) {
            mDecoder->Seek(mStart);
        }
        const bool last = ReadPiece(loop);
        const int channels = mFlat ? mDecoder->GetChannels() : 1;
        if (isFirst) {
            SoftenStart(channels);
        }
        if (last) { // silence, as in SampleBank
            mPiece.resize(mPiece.size() + std::size_t(channels));
        }
        mDevice.QueuePiece(mChannel, mPiece, channels, mDecoder->GetRate(), last);
    }
}

bool StreamFeed::SelectSubStream(int index)
{
    if (index < 0 || index >= CountSubStreams()) {
        return false;
    }
    mDevice.EndChannel(mChannel);
    mSubStream = index;
    mState = Opening;
    return true;
}

bool StreamFeed::SetStart(std::uint32_t bytes)
{
    if (mState != Ready) {
        return false;
    }
    const std::scoped_lock lock(mMutex);
    const std::int64_t frame = bytes / 2 / std::uint32_t(mDecoder->GetChannels());
    if (frame >= mDecoder->CountFrames()) {
        return false;
    }
    mStart = frame;
    return true;
}

int StreamFeed::Play()
{
    if (mState != Ready) {
        return kNoChannel;
    }
    const std::scoped_lock lock(mMutex);
    mDevice.EndChannel(mChannel);
    mIsNew = true;
    mChannel = mDevice.BeginChannel(mDecoder->GetRate(), mFlat, mLoop);
    return mChannel;
}

bool StreamFeed::ReadPiece(bool loop)
{
    mPiece.clear();
    int left = std::max(mDecoder->GetRate() * mMilliseconds / 1000 / Channel::kPieces, 1);
    for (int count = 1; left > 0; left -= count) {
        const bool wasAtEnd = count == 0;
        count = mDecoder->Read(left, !mFlat, mPiece);
        if (count == 0 && (!loop || wasAtEnd || !mDecoder->Seek(0))) {
            return true;
        }
    }
    return false;
}

// Fades in, because music may begin in the middle of a wave.
void StreamFeed::SoftenStart(int channels)
{
    constexpr std::size_t kFrames = 200;
    const std::size_t count = std::min(mPiece.size(), kFrames * std::size_t(channels));
    for (std::size_t i = 0; i < count; ++i) {
        mPiece[i] = std::int16_t(mPiece[i] * int(i) / int(count));
    }
}

FileStream::~FileStream()
{
    mDevice.EndChannel(mFeed->GetChannel());
    mDevice.RemoveStream(*mFeed);
}

} // namespace snd
