#include "common/code/render/BFMoviePlayer.h"

#include "common/code/core/BFFileSystem.h"
#include "platform/os/Clock.h"

#include <cmath>

bool BFMoviePlayer::Open(const BFString& file, int soundTrack)
{
    Close();
    BFString path = file;
    if (!FileExists(file) && !BFFileSystem::Get().FindFile(file, path)) {
        return false;
    }
    mMovie = MovieFile::Open(path.GetText(), soundTrack, this);
    if (!mMovie || !MakePicture(mPicture, GetWidth(), GetHeight())) {
        Close();
        return false;
    }
    mStart = GetTickMs();
    return true;
}

void BFMoviePlayer::Close()
{
    mMovie.reset();
    mPicture.reset();
    mScaled.reset();
    mRect = {};
    mPaused = false;
}

bool BFMoviePlayer::MakePicture(std::unique_ptr<gfx::Texture>& picture, int width, int height)
{
    if (!picture || picture->desc.width != width || picture->desc.height != height) {
        picture.reset();
        mDevice.CreateTexture(
            {.format = gfx::Format::X8R8G8B8, .width = width, .height = height, .target = true}, picture);
    }
    return picture != nullptr;
}

void BFMoviePlayer::SetRect(int x, int y, int width, int height)
{
    mRect = {x, y, x + width, y + height};
}

void BFMoviePlayer::Pause()
{
    if (mMovie && !mPaused) {
        mPaused = true;
        mStart = GetTickMs() - mStart;
    }
}

void BFMoviePlayer::Resume()
{
    if (mMovie && mPaused) {
        mPaused = false;
        mStart = GetTickMs() - mStart;
    }
}

bool BFMoviePlayer::Draw(gfx::Texture& target, float volume)
{
    if (!IsPlaying()) {
        return false;
    }
    mVolume = volume;
    const std::uint32_t played = mPaused ? mStart : GetTickMs() - mStart;
    if (mMovie->Advance(played / 1000.0)) {
        mDevice.Write(*mPicture, 0, 0, mMovie->GetPixels(), std::size_t(GetWidth()) * 4);
    }
    const gfx::Rect whole = {0, 0, target.desc.width, target.desc.height};
    const gfx::Rect& place = mRect.bottom == mRect.top ? whole : mRect;
    gfx::Texture* picture = mPicture.get();
    if (target.desc.samples > 0 && MakePicture(mScaled, place.right - place.left, place.bottom - place.top)) {
        mDevice.Copy(*mPicture, nullptr, *mScaled, nullptr, gfx::Linear); // multisampled copies can't scale
        picture = mScaled.get();
    }
    mDevice.Copy(*picture, nullptr, target, &place, gfx::Linear);
    return IsPlaying();
}

void BFMoviePlayer::Play(std::span<const std::int16_t> stereo, int rate)
{
    if (mOutput) {
        std::vector<std::int16_t> samples;
        samples.reserve(stereo.size());
        for (const std::int16_t sample : stereo) {
            samples.push_back(std::int16_t(std::lround(float(sample) * mVolume)));
        }
        mOutput->Play(samples, rate);
    }
}
