#include "common/code/network/BFNamedRecord.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFNetStream.h"
#include "common/code/network/PlayerName.h"

void BFNamedRecord::ReadBin(std::istream& in)
{
    mHasSecondPlayer = ReadBytes<std::uint8_t>(in) != 0;
    mName.ReadBin(in);
    ReadBytes(in, mID);
    mText.ReadBin(in);
}

void BFNamedRecord::WriteBin(std::ostream& out) const
{
    WriteBytes(out, std::uint8_t(mHasSecondPlayer));
    mName.WriteBin(out);
    WriteBytes(out, mID);
    mText.WriteBin(out);
}

bool BFNamedRecord::Read(BFNetStream& stream)
{
    const bool isRead = stream.ReadBool(mHasSecondPlayer) && stream.ReadString(mName) &&
                        stream.ReadS32(mID) && stream.ReadString(mText);
    return isRead && LimitPlayerName(mName);
}

bool BFNamedRecord::Write(BFNetStream& stream) const
{
    return stream.WriteU8(mHasSecondPlayer) && stream.WriteString(mName) && stream.WriteS32(mID) &&
           stream.WriteString(mText);
}
