#pragma once

#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFSingleton.h"

// The game's half of the rules manager: who waits to enter the running game, and whose words still reach the
// players.
class OzeRulesMgr : public BFGameRulesMgr, public BFSingleton<OzeRulesMgr> {
public:
    using BFSingleton<OzeRulesMgr>::Get;

    using BFGameRulesMgr::Initialize;
    int Initialize(std::string_view name, std::uint32_t gameID, std::uint32_t version,
                   std::uint32_t oldestVersion);

    // Lets waiting machines into the running game.
    bool PromoteMachine(std::uint8_t machine); // false when it did not wait
    bool PromoteWaitingMachines();             // the answer for the last of all machines

    std::uint64_t GetForwardMask(std::uint8_t slot, std::uint8_t kind, bool isFromPlayer) const override;

    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    std::uint8_t mDifficultyLevel = 1; // as in the user's profile
    bool mPlaysNormalHunts = true;     // of the terrorist hunts, not the reversed ones

protected:
    int InitFinish() override;
    void ResetTables() override;
    void HandleLeave(const BFGameMessage& message) override;

private:
    friend class BFSingleton<OzeRulesMgr>;
    OzeRulesMgr() = default;
    void ResetRound();
    void HandleResetMission(const BFGameMessage& message);
    void HandlePlayerHumanLost(const BFGameMessage& message);

    std::uint64_t mLostHumans = 0; // the player slots whose human died in this round
};
