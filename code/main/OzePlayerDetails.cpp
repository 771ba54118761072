#include "code/main/OzePlayerDetails.h"

#include "common/code/core/BFBinaryStream.h"

namespace {

constexpr std::uint16_t kGun = 68; // the class ids of their data files
constexpr std::uint16_t kProjectile = 69;

} // namespace

void OzePlayerDetails::Reset()
{
    const BFString displayName = mDisplayName;
    *this = OzePlayerDetails();
    mDisplayName = displayName;
}

void OzePlayerDetails::ResetLoadout()
{
    mPlayerClass = 1;
    mLoadout = Loadout();
    mLoadout.mSlots = {
        {{kGun, "as9.gun"}, {kGun, "m9.gun"}, {kProjectile, "frag.prj"}, {kProjectile, "frag.prj"}}};
}

void OzePlayerDetails::ReadBin(std::istream& in)
{
    mName.ReadBin(in);
    mDisplayName.ReadBin(in);
    ReadBytes(in, mPlayerClass);
    ReadBytes(in, mReserved);
    ReadBytes(in, mIsReady);
    ReadBytes(in, mIsOut);
    mStatistics.ReadBin(in);
    mLook.ReadBin(in);
    ReadBytes(in, mTeamOrdinal);
    mLoadout.ReadBin(in);
}

void OzePlayerDetails::WriteBin(std::ostream& out) const
{
    mName.WriteBin(out);
    mDisplayName.WriteBin(out);
    WriteBytes(out, mPlayerClass);
    WriteBytes(out, mReserved);
    WriteBytes(out, mIsReady);
    WriteBytes(out, mIsOut);
    mStatistics.WriteBin(out);
    mLook.WriteBin(out);
    WriteBytes(out, mTeamOrdinal);
    mLoadout.WriteBin(out);
}
