#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

class MovieSound {
public:
    virtual ~MovieSound() = default;
    virtual void Play(std::span<const std::int16_t> stereo, int rate) = 0; // plays after the previous samples
};

// Decodes a movie picture by picture. The caller keeps the clock.
class MovieFile {
public:
    // On failure returns null and writes an error record. A missing sound track is replaced by the first.
    static std::unique_ptr<MovieFile> Open(const std::string& path, int soundTrack, MovieSound* sound);
    virtual ~MovieFile() = default;
    virtual int GetWidth() const = 0;
    virtual int GetHeight() const = 0;
    virtual bool Advance(double seconds) = 0;          // decodes up to this time; true when GetPixels changed
    virtual const std::uint8_t* GetPixels() const = 0; // A8R8G8B8, top row first
    virtual bool HasEnded() const = 0;
};
