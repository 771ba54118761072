#pragma once

#include "code/main/OzePlayerLook.h"
#include "code/simulation/Loadout.h"
#include "code/simulation/PlayerStatistics.h"

// The data about a player that all machines share.
class OzePlayerDetails : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 165;

    OzePlayerDetails() { ResetLoadout(); }
    void Reset();        // keeps the display name
    void ResetLoadout(); // also resets the class to assault

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    BFString mName;
    BFString mDisplayName = "PLAYER"; // the host makes it unique
    std::uint32_t mPlayerClass = 1;   // one bit: assault, sniper, recon, demolitions
    std::uint8_t mReserved = 0;       // only kept for the binary format
    std::uint8_t mIsReady = 0;
    std::uint8_t mIsOut = 0; // no longer takes part in the round
    PlayerStatistics mStatistics;
    OzePlayerLook mLook;
    std::int32_t mTeamOrdinal = -1; // the player's number within the team
    Loadout mLoadout;
};
