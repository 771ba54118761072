#include "code/main/OzeGameInfo.h"

#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/UIMissionData.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <bit>
#include <cmath>

namespace {

constexpr std::uint64_t kAllSlots = (std::uint64_t(1) << kPlayerSlotCount) - 1;
constexpr std::uint32_t kAnyMissionText = TextId(103, 177);

constexpr std::uint64_t Bit(std::uint8_t slot)
{
    return slot < 64 ? std::uint64_t(1) << slot : 0;
}

// The fields of the binary form, for reading and writing. After them come as many missions as rounds.
template <class Info, class Number> void Visit(Info& info, std::uint8_t& rounds, const Number& number)
{
    number(info.mGameType);
    for (auto& team : info.mTeams) {
        number(team.slots);
        number(team.score);
        number(team.kills);
        number(team.roundsWon);
    }
    number(info.mIsRanked);
    number(info.mAllowRespawns);
    number(rounds);
    number(info.mCurrentRound);
    number(info.mGameTime);
    number(info.mTimeLimit);
    number(info.mScoreLimit);
    number(info.mAutoTeams);
    number(info.mAutoAssist);
    number(info.mAllowClasses);
    number(info.mAllowReticule);
    number(info.mShowEnemyFlagMarker);
    number(info.mAreSidesSwapped);
    number(info.mNumberOfActiveObjectives);
    number(info.mCampaignMission);
    number(info.mMissionCounter);
    number(info.mCoOpSetting);
    number(info.mFlags);
}

} // namespace

void OzeGameInfo::Reset()
{
    *this = OzeGameInfo();
    SetCurrentRound(0);
}

BFRef<BFGameInfo> OzeGameInfo::Clone() const
{
    return BFRef<BFGameInfo>::Take(new OzeGameInfo(*this));
}

void OzeGameInfo::CopyFrom(const BFGameInfo& other)
{
    if (other.GetClassID() != GetClassID()) { // the host may have answered with another type
        BFGameInfo::CopyFrom(other);
        return;
    }
    const std::array<Team, kTeams> before = mTeams;
    *this = static_cast<const OzeGameInfo&>(other);
    for (std::size_t i = 0; i < kTeams; ++i) {
        mTeams[i] = {mTeams[i].slots, before[i].score, before[i].kills, before[i].roundsWon};
    }
}

int OzeGameInfo::GetTeamOfSlot(std::uint8_t slot) const
{
    for (std::size_t i = 0; i < kTeams; ++i) {
        if (mTeams[i].slots & Bit(slot)) {
            return int(i);
        }
    }
    return -1;
}

void OzeGameInfo::SetSlotTeam(std::uint32_t team, std::uint8_t slot)
{
    RemoveSlotFromTeams(slot);
    mTeams.at(team).slots |= Bit(slot);
}

void OzeGameInfo::RemoveSlotFromTeams(std::uint8_t slot)
{
    for (Team& team : mTeams) {
        team.slots &= ~Bit(slot);
    }
}

std::uint32_t OzeGameInfo::CountTeamSlots(std::uint32_t team) const
{
    return std::uint32_t(std::popcount(mTeams.at(team).slots & kAllSlots));
}

std::uint32_t OzeGameInfo::CountTeamedSlots() const
{
    std::uint32_t count = 0;
    for (std::uint32_t team = 0; team < kTeams; ++team) {
        count += CountTeamSlots(team);
    }
    return count;
}

std::uint32_t OzeGameInfo::ChooseTeamForNewcomer() const
{
    return !HasOneTeam() && CountTeamSlots(kMercenaries) < CountTeamSlots(kCorvale) ? kMercenaries : kCorvale;
}

void OzeGameInfo::ClearTeams()
{
    for (Team& team : mTeams) {
        team.slots = 0;
    }
}

void OzeGameInfo::ClearTeamScores()
{
    for (Team& team : mTeams) {
        team.score = 0;
        team.kills = 0;
    }
}

void OzeGameInfo::SetNumberOfRounds(std::uint8_t rounds)
{
    std::uint32_t next = mMapList.GetSize();
    mMapList.SetCapacity(rounds);
    mMapList.SetSize(rounds);
    for (; next < rounds; ++next) {
        mMapList[next] = kRandomMission;
    }
}

void OzeGameInfo::SetCurrentRound(std::uint8_t round)
{
    if (BFGameRulesMgr::Get() && OzeMessageMgr::Get()) {
        SendMessageToTeamMask3(kPlayersTeam, kMsgSetRound, round);
    }
    mCurrentRound = round;
    mCurrentMap = GetRoundMission();
    const bool isHost = !BFGameRulesMgr::Get() || IsAuthority(kPlayersTeam); // only the host chooses
    if (mCurrentMap == kRandomMission && isHost && OzeDataMgr::Get()) {
        mCurrentMap = PickRandomMission();
    }
    const UIMissionData* const mission =
        OzeDataMgr::Get() ? OzeDataMgr::Get()->FindUIMissionData(mCurrentMap) : nullptr;
    if (mission && mission->mIsInCampaign) {
        mCampaignMission = mission->mCampaignMission;
    }
}

BFString OzeGameInfo::GetRoundMission() const
{
    const bool isKnown = mCurrentRound < mMapList.GetSize(); // the host's list may be longer
    return isKnown ? mMapList[mCurrentRound] : BFString();
}

BFString OzeGameInfo::PickRandomMission() const
{
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    std::vector<const UIMissionData*> missions;
    OzeDataMgr::Get()->GetMissionsForGameType(mGameType, missions, !rules || rules->mPlaysNormalHunts);
    if (missions.empty()) {
        return {};
    }
    const int picked = BFRandom::GetShared().GetIntInRange(0, int(missions.size()) - 1);
    return missions[std::size_t(picked)]->mFileName;
}

OzeGameInfo::MapPreview OzeGameInfo::GetMapPreview() const
{
    const UIMissionData* const mission =
        OzeDataMgr::Get() ? OzeDataMgr::Get()->FindUIMissionData(GetRoundMission()) : nullptr;
    if (!mission) {
        BFStrMgr* const texts = BFStrMgr::Get();
        return {texts ? texts->GetString(kAnyMissionText) : BFString(), "brimwall_small.bfb"};
    }
    const int prefix = HasOneTeam() ? 3 : 4; // "m01", "mp01"
    return {mGameType == kCoOpMission ? mission->mName : mission->mMapName,
            mission->mFileName.MidCount(0, prefix) + "_snapshot.bfb"};
}

void OzeGameInfo::NextRound()
{
    const int next = mCurrentRound + 1;
    SetCurrentRound(next < GetNumberOfRounds() ? std::uint8_t(next) : std::uint8_t(0));
}

void OzeGameInfo::NewMatch()
{
    ClearTeamScores();
    for (Team& team : mTeams) {
        team.roundsWon = 0;
    }
    SetCurrentRound(0);
}

void OzeGameInfo::ReadBin(std::istream& in)
{
    BFGameInfo::ReadBin(in);
    std::uint8_t rounds = 0;
    Visit(*this, rounds, [&](auto& value) { ReadBytes(in, value); });
    constexpr float kLongest = 1e6f; // limit for both times, in seconds
    if (!(std::abs(mGameTime) <= kLongest && std::abs(mTimeLimit) <= kLongest)) {
        mGameTime = mTimeLimit = 0;
        in.setstate(std::ios::failbit);
    }
    mMapList.SetSize(0);
    SetNumberOfRounds(rounds);
    for (BFString& mission : mMapList) {
        mission.ReadBin(in);
    }
}

void OzeGameInfo::WriteBin(std::ostream& out) const
{
    BFGameInfo::WriteBin(out);
    std::uint8_t rounds = GetNumberOfRounds();
    Visit(*this, rounds, [&](const auto& value) { WriteBytes(out, value); });
    for (const BFString& mission : mMapList) {
        mission.WriteBin(out);
    }
}
