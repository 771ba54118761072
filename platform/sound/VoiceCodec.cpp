#include "platform/sound/VoiceCodec.h"

#include <algorithm>
#include <opus/opus.h>

namespace snd {

VoiceCodec::VoiceCodec()
    : mEncoder(opus_encoder_create(kRate, 1, OPUS_APPLICATION_VOIP, nullptr)),
      mDecoder(opus_decoder_create(kRate, 1, nullptr))
{
    constexpr int kBitsPerSecond = 16000, kEffort = 5; // effort: 0 to 10
    if (mEncoder) {
        opus_encoder_ctl(mEncoder, OPUS_SET_BITRATE(kBitsPerSecond));
        opus_encoder_ctl(mEncoder, OPUS_SET_COMPLEXITY(kEffort));
    }
}

VoiceCodec::~VoiceCodec()
{
    if (mEncoder) {
        opus_encoder_destroy(mEncoder);
    }
    if (mDecoder) {
        opus_decoder_destroy(mDecoder);
    }
}

std::vector<std::uint8_t> VoiceCodec::Pack(std::span<const std::int16_t, 640> block)
{
    constexpr std::size_t kMostBytes = 400;
    std::vector<std::uint8_t> packed(kMostBytes);
    const int length = mEncoder ? opus_encode(mEncoder, block.data(), int(block.size()), packed.data(),
                                              opus_int32(packed.size()))
                                : 0;
    packed.resize(std::size_t(std::max(length, 0)));
    return packed;
}

bool VoiceCodec::Unpack(std::span<const std::uint8_t> packed, Block& block)
{
    const std::uint8_t* const bytes = packed.empty() ? nullptr : packed.data();
    return mDecoder && opus_decode(mDecoder, bytes, opus_int32(packed.size()), block.data(),
                                   int(block.size()), 0) == int(block.size());
}

void VoiceCodec::Reset()
{
    if (mDecoder) {
        opus_decoder_ctl(mDecoder, OPUS_RESET_STATE);
    }
}

} // namespace snd
