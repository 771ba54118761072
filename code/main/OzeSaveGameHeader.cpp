#include "code/main/OzeSaveGameHeader.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "common/code/core/BFBinaryExchange.h"
#include "common/code/core/BFErrorRecord.h"

#include <tuple>

namespace {

// Depends on how the mission is played: the campaign continues on maps without a type, and its maps can also
// be played on their own.
SinglePlayerMissionType GetPlayedType(const SinglePlayerChoice& choice, const MissionFile& mission)
{
    using Type = SinglePlayerMissionType;
    const Type type = mission.mSinglePlayerMissionType;
    return choice.mIsCampaign ? Type::Campaign : type == Type::Campaign ? Type::NotAvailable : type;
}

} // namespace

void OzeSaveGameHeader::TakeMission()
{
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
    mMissionNumber = rules.mChoice.mNumber;
    mMissionPart = rules.mChoice.mPart;
    mMissionType = std::int32_t(GetPlayedType(rules.mChoice, mission));
    mIsAlone = rules.mChoice.mIsAlone;
    mDifficulty = rules.mDifficultyLevel;
    mMission = mission.GetPath().GetFileName();
}

bool OzeSaveGameHeader::HasMissionOf(const OzeSaveGameHeader& other) const
{
    const auto getMission = [](const OzeSaveGameHeader& header) {
        return std::tie(header.mMission, header.mMissionNumber, header.mMissionType, header.mIsAlone,
                        header.mDifficulty);
    };
    return getMission(*this) == getMission(other);
}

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
    const_cast<OzeSaveGameHeader*>(this)->Exchange(stream); // writing changes nothing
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
