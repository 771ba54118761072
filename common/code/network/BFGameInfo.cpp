#include "common/code/network/BFGameInfo.h"

#include "common/code/core/BFBinaryStream.h"

BFRef<BFGameInfo> BFGameInfo::Clone() const
{
    return BFRef<BFGameInfo>::Take(new BFGameInfo(*this));
}

void BFGameInfo::CopyFrom(const BFGameInfo& other)
{
    *this = other;
}

void BFGameInfo::ReadBin(std::istream& in)
{
    mVersion.ReadBin(in);
    mRequiredVersion.ReadBin(in);
    ReadBytes(in, mPingTime);
    ReadBytes(in, mInGame);
    mGameName.ReadBin(in);
    ReadBytes(in, mMaxPlayers);
}

void BFGameInfo::WriteBin(std::ostream& out) const
{
    mVersion.WriteBin(out);
    mRequiredVersion.WriteBin(out);
    WriteBytes(out, mPingTime);
    WriteBytes(out, mInGame);
    mGameName.WriteBin(out);
    WriteBytes(out, mMaxPlayers);
}

void BFGameInfo::Print(std::ostream& out) const
{
    out << "[ BFGameInfo: "
        << " mVersion = " << mVersion << " mRequiredVersion = " << mRequiredVersion
        << " mPingTime = " << mPingTime << " mInGame = " << int(mInGame) << "  ]";
}
