#pragma once

#include "common/code/framework/BFGameRulesMgr.h"
#include "platform/sound/DirectOutput.h"
#include "platform/sound/VoiceCodec.h"

#include <array>

class BFGameMessage;

// Voice chat between players: sends the microphone's sound while the host lets this player speak, and plays
// the voices of the others.
class VoiceChat {
public:
    void RegisterHandlers();
    void Stop();                             // also releases the audio output
    void HandleNewPlayer(std::uint8_t slot); // resets the slot's sequence number

private:
    void HandlePushToTalk(const BFGameMessage& message);
    void HandleSpeaker(const BFGameMessage& message);
    void HandleCaptured(const BFGameMessage& message);
    void HandleSpeech(const BFGameMessage& message);
    void Play(std::span<const std::uint8_t> packed);
    void StartLoudspeaker();

    bool mWantsToTalk = false;
    std::uint8_t mSpeaker = kNoPlayerSlot;
    std::array<std::uint32_t, kPlayerSlotCount> mSequences = {}; // number of the last block, by player slot
    snd::VoiceCodec mCodec;
    std::unique_ptr<snd::PcmVoice> mLoudspeaker;
    int mWaiting = 0; // blocks buffered before playback starts
};
