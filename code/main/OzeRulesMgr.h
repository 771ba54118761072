#pragma once

#include "common/code/framework/BFGameRulesMgr.h"

// The game's half of the rules manager: who waits to enter the running game, and whose words still reach the
// players.
class OzeRulesMgr : public BFGameRulesMgr {
public:
    static OzeRulesMgr* Create(); // the one there is, made on the first call
    static OzeRulesMgr* Get();
    static void Destroy();

    using BFGameRulesMgr::Initialize;
    int Initialize(std::string_view name, std::uint32_t gameID, std::uint32_t version,
                   std::uint32_t oldestVersion);

    // Lets waiting machines into the running game.
    bool PromoteMachine(std::uint8_t machine); // false when it did not wait
    bool PromoteWaitingMachines();             // the answer for the last of all machines

    std::uint64_t GetForwardMask(std::uint8_t slot, std::uint8_t kind, bool isFromPlayer) const override;

    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    int InitFinish() override;
    void ResetTables() override;
    void HandleLeave(const BFGameMessage& message) override;

private:
    OzeRulesMgr() = default;
    void ResetRound();
    void HandleResetMission(const BFGameMessage& message);
    void HandlePlayerHumanLost(const BFGameMessage& message);

    std::uint64_t mLostHumans = 0; // the player slots whose human died in this round
};
