#pragma once

#include "code/main/OzePlayerLook.h"
#include "code/simulation/Loadout.h"
#include "code/simulation/PlayerStatistics.h"

// All that the machines tell each other about a player.
class OzePlayerDetails : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 165;

    OzePlayerDetails() { ResetLoadout(); }
    void Reset();        // keeps the display name
    void ResetLoadout(); // and the class, to an assault soldier's

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    BFString mName;
    BFString mDisplayName = "PLAYER"; // the host keeps them different
    std::uint32_t mPlayerClass = 1;   // one bit: assault, sniper, recon, demolitions
    std::uint8_t mReserved = 0;       // carried along
    std::uint8_t mIsReady = 0;
    std::uint8_t mIsOut = 0; // of the round
    PlayerStatistics mStatistics;
    OzePlayerLook mLook;
    std::int32_t mTeamOrdinal = -1; // the player's number within the team
    Loadout mLoadout;
};
