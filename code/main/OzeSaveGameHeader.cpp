#include "code/main/OzeSaveGameHeader.h"

#include "common/code/core/BFBinaryExchange.h"
#include "common/code/core/BFErrorRecord.h"

#include <tuple>

void OzeSaveGameHeader::Exchange(BFBinaryExchange& stream)
{
    stream(mSlot, mTitle, mFileName, mMissionNumber, mMissionPart, mMissionType, mIsAlone, mDifficulty, mHour,
           mMinute, mDay, mMonth, mYear, mPlayStart, mPlayEnd, mMission);
    mMods.resize(stream.Count(mMods.size(), sizeof(std::uint32_t)));
    for (BFString& mod : mMods) {
        stream(mod);
    }
}

bool OzeSaveGameHeader::ReadBin(std::istream& in)
{
    constexpr float kOldest = BFGameStateMgr::kOldestSaveVersion;
    ReadBytes(in, mVersion);
    if (!in || !(mVersion >= kOldest)) {
        BFErrorRecord("OzeSaveGameHeader::ReadBin")
            << "Save game version mismatch. Minimum Current version: " << kOldest
            << ", File version is: " << mVersion << '\n';
        return false;
    }
    BFBinaryExchange stream(in);
    Exchange(stream);
    return bool(in);
}

void OzeSaveGameHeader::WriteBin(std::ostream& out) const
{
    WriteBytes(out, BFGameStateMgr::kSaveVersion);
    BFBinaryExchange stream(out);
    const_cast<OzeSaveGameHeader*>(this)->Exchange(stream); // which changes nothing then
}

void OzeSaveGameHeader::SetSaveTime(const std::tm& time)
{
    mHour = std::uint8_t(time.tm_hour);
    mMinute = std::uint8_t(time.tm_min);
    mDay = std::uint8_t(time.tm_mday);
    mMonth = std::uint8_t(time.tm_mon + 1);
    mYear = std::uint16_t(time.tm_year + 1900);
}

int OzeSaveGameHeader::CompareTime(const OzeSaveGameHeader& other) const
{
    const auto getTime = [](const OzeSaveGameHeader& header) {
        return std::tuple(header.mYear, header.mMonth, header.mDay, header.mHour, header.mMinute,
                          header.mWriteTime);
    };
    const auto order = getTime(*this) <=> getTime(other);
    return order < 0 ? -1 : order > 0 ? 1 : 0;
}
