#pragma once

#include "common/code/core/BFAddress.h"
#include "common/code/core/BFRef.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFString.h"
#include "common/code/framework/BFGameRulesMgr.h"

// Describes a host's game to machines that look for one.
class BFGameInfo : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 46;

    BFGameInfo() = default;
    BFGameInfo(const BFGameInfo&) = default;
    BFGameInfo& operator=(const BFGameInfo&) = default;

    virtual void Reset() { *this = BFGameInfo(); }
    virtual BFRef<BFGameInfo> Clone() const;
    virtual void CopyFrom(const BFGameInfo& other);

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;
    void Print(std::ostream& out) const override;

    BFString mVersion = "1.1";
    BFString mRequiredVersion = "1.1";
    BFString mGameName = "[unnamed game]";
    std::uint8_t mMaxPlayers = kMachineCount;
    std::int64_t mPingTime = 0;
    std::uint8_t mInGame = 0;

    // Where the host is joined, queried and discovered. Not part of the binary form.
    BFAddress mJoinAddress, mQueryAddress, mDiscoveryAddress;
};
