#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace snd {

// A sound bank is an ordinary tar archive: tar --format=ustar -cf doors.fsb 00.wav 01.ogg
struct BankFile {
    struct Member {
        std::string name;
        std::int64_t offset;
        std::int64_t size;
    };
    std::string path;
    std::vector<Member> members;

    static std::shared_ptr<const BankFile> Open(const std::string& path); // null when missing or damaged
};

// Reads one WAV or Ogg file of a bank as 16-bit samples.
class SampleDecoder {
public:
    static std::unique_ptr<SampleDecoder> Open(const BankFile& bank, int member); // null if it isn't a sound
    virtual ~SampleDecoder() = default;

    virtual int GetRate() const = 0;
    virtual int GetChannels() const = 0;          // 1 or 2
    virtual std::int64_t CountFrames() const = 0; // the file's own claim, which may be wrong
    virtual bool Seek(std::int64_t frame) = 0;

    // Appends the next frames, mixed to one channel if mono is set, and returns their number.
    virtual int Read(int frames, bool mono, std::vector<std::int16_t>& to) = 0;
};

std::vector<std::int16_t> ReadWholeSample(SampleDecoder& decoder, bool mono);

} // namespace snd
