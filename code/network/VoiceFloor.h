#pragma once

#include "common/code/framework/BFGameRulesMgr.h"

#include <array>

class BFGameMessage;

// Runs on the host and decides who may speak. During a round between teams, each team has its own speaker,
// and so do the players waiting for the round to end. Otherwise there is one speaker for all.
class VoiceFloor {
public:
    VoiceFloor() { Clear(); }
    void RegisterHandlers();
    void Clear(); // leaves no speaker

private:
    std::size_t GetFloor(std::uint8_t slot) const;      // index in mSpeakers: the player's team, or kForAll
    std::uint64_t GetAudience(std::size_t floor) const; // a mask of machines
    void SetSpeaker(std::size_t floor, std::uint8_t slot);
    void Free(std::uint8_t slot);

    void HandleRequest(const BFGameMessage& message);
    void HandleSpeech(const BFGameMessage& message);
    void HandlePlayerOut(const BFGameMessage& message);
    void HandlePlayerLeaves(const BFGameMessage& message);
    void HandleStateChange(const BFGameMessage& message);

    std::array<std::uint8_t, 4> mSpeakers;
};
