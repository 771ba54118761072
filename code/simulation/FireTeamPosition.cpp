#include "code/simulation/FireTeamPosition.h"

#include "common/code/core/BFBinaryStream.h"

void FireTeamPosition::ReadBin(std::istream& in)
{
    mObjectID = std::int32_t(ReadCompactUInt32(in));
    for (std::uint32_t* place : {&mCompany, &mPlatoon, &mFireTeam, &mMember}) {
        *place = ReadBytes<std::uint8_t>(in);
    }
}

void FireTeamPosition::WriteBin(std::ostream& out) const
{
    WriteCompactUInt32(out, std::uint32_t(mObjectID));
    for (const std::uint32_t place : {mCompany, mPlatoon, mFireTeam, mMember}) {
        WriteBytes(out, std::uint8_t(place));
    }
}
