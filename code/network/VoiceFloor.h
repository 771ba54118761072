#pragma once

#include "common/code/framework/BFGameRulesMgr.h"

#include <array>

class BFGameMessage;

// On the host: who may speak. During a round each side has a speaker of its own, and so have those who wait
// for its end; else there is one for all.
class VoiceFloor {
public:
    VoiceFloor() { Clear(); }
    void RegisterHandlers();
    void Clear(); // nobody speaks

private:
    std::size_t GetFloor(std::uint8_t slot) const;      // by team; the last is for all
    std::uint64_t GetAudience(std::size_t floor) const; // machines
    void SetSpeaker(std::size_t floor, std::uint8_t slot);
    void Free(std::uint8_t slot);

    void HandleRequest(const BFGameMessage& message);
    void HandleSpeech(const BFGameMessage& message);
    void HandlePlayerOut(const BFGameMessage& message);
    void HandlePlayerLeaves(const BFGameMessage& message);
    void HandleStateChange(const BFGameMessage& message);

    std::array<std::uint8_t, 4> mSpeakers;
};
