#include "code/main/OzePlayerDetails.h"

#include "common/code/core/BFBinaryStream.h"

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
    mLoadout.mSlots = {{{Loadout::kFirearm, "as9.gun"},
                        {Loadout::kFirearm, "m9.gun"},
                        {Loadout::kThrown, "frag.prj"},
                        {Loadout::kThrown, "frag.prj"}}};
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
