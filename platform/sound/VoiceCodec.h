#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

struct OpusDecoder;
struct OpusEncoder;

namespace snd {

// Compresses speech for the network, from blocks of 40 ms to about 60 bytes.
class VoiceCodec {
public:
    static constexpr int kRate = 16000;
    using Block = std::array<std::int16_t, 640>;

    VoiceCodec();
    ~VoiceCodec();
    VoiceCodec(const VoiceCodec&) = delete;
    VoiceCodec& operator=(const VoiceCodec&) = delete;

    std::vector<std::uint8_t> Pack(std::span<const std::int16_t, 640> block); // empty on failure
    bool Unpack(std::span<const std::uint8_t> packed, Block& block);          // empty: conceals a lost block
    void Reset();                                                             // when the speaker changes

private:
    OpusEncoder* mEncoder;
    OpusDecoder* mDecoder;
};

} // namespace snd
