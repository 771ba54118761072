#pragma once

#include "common/code/framework/BFGameRulesMgr.h"
#include "platform/sound/DirectOutput.h"
#include "platform/sound/VoiceCodec.h"

#include <array>

class BFGameMessage;

// Talk between players: the microphone's sound to the others while the host lets us speak, and theirs to the
// loudspeaker.
class VoiceChat {
public:
    void RegisterHandlers();
    void Stop();                             // lets go of the loudspeaker
    void HandleNewPlayer(std::uint8_t slot); // whose speech is counted anew

private:
    void HandlePushToTalk(const BFGameMessage& message);
    void HandleSpeaker(const BFGameMessage& message);
    void HandleCaptured(const BFGameMessage& message);
    void HandleSpeech(const BFGameMessage& message);
    void Play(std::span<const std::uint8_t> packed);
    void StartLoudspeaker();

    bool mWantsToTalk = false;
    std::uint8_t mSpeaker = kNoPlayerSlot;
    std::array<std::uint32_t, kPlayerSlotCount> mSequences = {}; // of the last block, by player
    snd::VoiceCodec mCodec;
    std::unique_ptr<snd::PcmVoice> mLoudspeaker;
    int mWaiting = 0; // blocks that it has, but doesn't play yet
};
