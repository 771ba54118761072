#pragma once

#include "common/code/core/BFString.h"
#include "platform/graphics/Device.h"
#include "platform/movie/MovieFile.h"

// Plays one movie at a time into a rectangle of a render target.
class BFMoviePlayer final : private MovieSound {
public:
    explicit BFMoviePlayer(gfx::Device& device) : mDevice(device) {}

    bool Open(const BFString& file, int soundTrack); // a path or the name of a game file
    void Close();
    bool IsPlaying() const { return mMovie && !mMovie->HasEnded(); }
    int GetWidth() const { return mMovie ? mMovie->GetWidth() : 0; }
    int GetHeight() const { return mMovie ? mMovie->GetHeight() : 0; }
    void SetRect(int x, int y, int width, int height); // in pixels; height 0: the whole target
    void Pause();
    void Resume();

    bool Draw(gfx::Texture& target, float volume);           // false once it has ended
    void SetOutput(MovieSound* output) { mOutput = output; } // null: silent

private:
    void Play(std::span<const std::int16_t> stereo, int rate) override;
    bool MakePicture(std::unique_ptr<gfx::Texture>& picture, int width, int height);

    gfx::Device& mDevice;
    std::unique_ptr<MovieFile> mMovie;
    std::unique_ptr<gfx::Texture> mPicture;
    std::unique_ptr<gfx::Texture> mScaled; // only for multisampled targets
    gfx::Rect mRect;
    MovieSound* mOutput = nullptr;
    float mVolume = 1;
    bool mPaused = false;
    std::uint32_t mStart = 0; // in ms; while paused: the time played so far
};
