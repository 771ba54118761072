/*
 * Encodes the part that updates have in common: a kind byte, then, for a valid update, the object
 * id and one or two times. WriteBin picks the kind from the fields, and ReadBin uses it to decide
 * what else to take from the stream.
 */
#include "common/code/framework/BFObjectStateUpdate.h"

#include "common/code/core/BFBinaryStream.h"

namespace {

// The first byte of an update, and the only one of an invalid update.
enum Kind : std::uint8_t { kInvalid, kOneTime, kTwoTimes };

} // namespace

void BFObjectStateUpdate::Reset()
{
    mValid = false;
    mStateTime = 0;
    mEventTime = 0;
    mObjectID = -1;
}

void BFObjectStateUpdate::SetObjectID(std::int32_t id)
{
    mValid = true;
    mObjectID = id;
}

void BFObjectStateUpdate::ReadBin(std::istream& in)
{
    // An invalid update has no further bytes, so this reset alone gives it its values.
    Reset();
    const auto kind = ReadBytes<std::uint8_t>(in);
    if (kind != kInvalid) {
        SetObjectID(std::int32_t(ReadCompactUInt32(in)));
        ReadBytes(in, mStateTime);
        mEventTime = kind == kTwoTimes ? ReadBytes<float>(in) : mStateTime;
    }
}

void BFObjectStateUpdate::WriteBin(std::ostream& out) const
{
    // Equal times share one float: 1.5 and 1.5 give kOneTime, while 1 and 2 give kTwoTimes.
    const Kind kind = !mValid ? kInvalid : mStateTime == mEventTime ? kOneTime : kTwoTimes;
    WriteBytes(out, kind);
    if (kind != kInvalid) {
        // A negative id survives the casts: -1 goes out as 4294967295 and comes back as -1.
        WriteCompactUInt32(out, std::uint32_t(mObjectID));
        WriteBytes(out, mStateTime);
    }
    if (kind == kTwoTimes) {
        WriteBytes(out, mEventTime);
    }
}
