#include "code/data/CampaignFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/PlayerMessages.h"
#include "code/main/UIMissionData.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr std::uint32_t kMostInTeam = 8;

// Assigns machines to the teams. Those with two players come first, and keep their team while that is fair.
void DealMachines(OzeStateMgr& state)
{
    const OzeGameInfo& game = state.GetGameInfo();
    std::array<std::uint32_t, OzeGameInfo::kTeams> dealt = {};
    const auto deal = [&](std::uint8_t slot, bool isPair) {
        const auto own = std::uint32_t(game.GetTeamOfSlot(slot));
        std::uint32_t team = OzeGameInfo::kCorvale;
        if (!game.HasOneTeam() && dealt[team] >= dealt[OzeGameInfo::kMercenaries]) {
            team = OzeGameInfo::kMercenaries;
        }
        if (isPair && !game.HasOneTeam() && own < dealt.size() && dealt[own] <= dealt[team]) {
            team = own;
        }
        dealt[team] += isPair ? 2 : 1;
        state.AssignTeam(team, slot);
    };
    for (const bool isPair : {true, false}) {
        for (std::uint8_t machine = 0; machine < kMachineCount; ++machine) {
            const std::uint8_t slot = GetSlotOfMachine(machine);
            if (state.IsValidPlayerSlot(slot) && state.IsValidPlayerSlot(GetPartnerSlot(slot)) == isPair) {
                deal(slot, isPair);
            }
        }
    }
}

// Announces a change of team; before a round, only if everybody must wait for the player again.
void AnnounceTeam(const BFString& player, std::uint32_t team, bool wasReady)
{
    constexpr std::uint32_t kWatches = TextId(104, 59), kJoins = TextId(104, 60), kIsMoved = TextId(104, 161),
                            kFirstSide = TextId(103, 149);
    BFStrMgr* const texts = BFStrMgr::Get();
    OzeNetworkMgr* const network = OzeNetworkMgr::Get();
    const bool isPlaying = BFGameStateMgr::Get()->IsGameType7();
    if (!texts || !network || !(isPlaying || wasReady) || team > OzeGameInfo::kMercenaries) {
        return;
    }
    const BFString side = texts->GetString(kFirstSide + team - OzeGameInfo::kCorvale);
    network->SendServerText(
        team == OzeGameInfo::kSpectators
            ? texts->FormatWithText(kWatches, player.GetText())
            : texts->FormatString(isPlaying ? kJoins : kIsMoved, {player.GetText(), side.GetText()}));
}

bool ReadTeam(const BFGameMessage& message, Speaker speaker, std::uint8_t& slot, std::uint32_t& team)
{
    return ReadForSlot(message, speaker, slot, team) && (team < OzeGameInfo::kTeams || message.Refuse());
}

} // namespace

std::uint8_t OzeStateMgr::FindPlayerSlot(std::int32_t objectID) const
{
    const auto player = std::ranges::find(mPlayers, objectID, &OzePlayerInfo::mObjectID);
    const bool isFound = objectID != -1 && player != mPlayers.end();
    return isFound ? std::uint8_t(player - mPlayers.begin()) : kNoPlayerSlot;
}

std::size_t OzeStateMgr::CountPlayers() const
{
    return std::size_t(std::ranges::count(mPlayers, true, &OzePlayerInfo::mIsOccupied));
}

void OzeStateMgr::AssignTeam(std::uint32_t team, std::uint8_t slot)
{
    if (!IsAuthority(kPlayerTableTeam) || mGameInfo.GetTeamOfSlot(slot) == int(team)) {
        return;
    }
    SendMessageToTeamMask1(kPlayerTableTeam, kMsgAssignTeam, slot, team);
    // Both players of a machine are always in the same team.
    if (GetPlayerOfSlot(slot) == 0 && IsValidPlayerSlot(GetPartnerSlot(slot))) {
        AssignTeam(team, GetPartnerSlot(slot));
    }
}

void OzeStateMgr::HandleAssignTeam(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    std::uint32_t team = 0;
    if (!ReadTeam(message, Speaker::kHost, slot, team)) {
        return;
    }
    if (mGameInfo.GetTeamOfSlot(slot) != int(team)) {
        const OzePlayerDetails& player = GetPlayer(slot).mDetails;
        mGameInfo.SetSlotTeam(team, slot);
        AnnounceTeam(player.mName, team, mGameInfo.mAutoTeams && player.mIsReady);
    }
    OzePlayerDetails& details = GetPlayer(slot).mDetails;
    details.mIsReady = false;
    if (GetMachineOfSlot(slot) == GetLocalMachine()) { // only the player's own machine answers
        SetReadyFlag(slot, false);
        details.ResetLoadout();
        PostMessageToTeamMask2(kPlayerTableTeam, kMsgSubmitLoadout, slot,
                               BFRef<Loadout>::Take(new Loadout(details.mLoadout)));
    }
}

void OzeStateMgr::HandleRequestTeam(const BFGameMessage& message)
{
    std::uint8_t slot = 0;
    std::uint32_t team = 0;
    if (!IsServer() || mGameInfo.mFlags[OzeGameInfo::kTeamsLocked] || mGameInfo.mAutoTeams ||
        !ReadTeam(message, Speaker::kOwner, slot, team)) {
        return;
    }
    if (mGameInfo.HasOneTeam() && team == OzeGameInfo::kMercenaries) {
        team = OzeGameInfo::kCorvale;
    }
    const std::uint32_t players = IsValidPlayerSlot(GetPartnerSlot(slot)) ? 2 : 1; // partners change together
    if (mGameInfo.CountTeamSlots(team) + players <= kMostInTeam) {
        AssignTeam(team, slot);
    }
}

void OzeStateMgr::AssignJoiningSlot(std::uint8_t slot)
{
    std::uint32_t team = OzeGameInfo::kSpectators; // default while a mission loads or runs
    if (!IsGameType5() && !IsGameType7()) {
        const int partnersTeam = mGameInfo.GetTeamOfSlot(GetPartnerSlot(slot)); // partners play together
        team = partnersTeam > 0 ? std::uint32_t(partnersTeam) : mGameInfo.ChooseTeamForNewcomer();
        if (mGameInfo.CountTeamSlots(team) >= kMostInTeam) {
            PostMessageToTeamMask2(kPlayerTableTeam, kMsgKickMachine, std::int8_t(GetMachineOfSlot(slot)));
            return;
        }
    }
    mGameInfo.SetSlotTeam(team, slot);
    MakeNameUnique(slot);
    const BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgAssignTeam, slot, team);
    message->AddDestination(GetMachineOfSlot(slot)); // the others get the whole game info
    OzeMessageMgr::Get()->PostIfAuthority(kPlayerTableTeam, *message);
}

void OzeStateMgr::AutoBalanceTeams()
{
    if (!IsAuthority(kPlayerTableTeam)) {
        return;
    }
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (mGameInfo.GetTeamOfSlot(slot) == OzeGameInfo::kSpectators) {
            AssignTeam(mGameInfo.ChooseTeamForNewcomer(), slot);
        }
    }
    const int difference = int(mGameInfo.CountTeamSlots(OzeGameInfo::kCorvale)) -
                           int(mGameInfo.CountTeamSlots(OzeGameInfo::kMercenaries));
    if (!mGameInfo.mAutoTeams || std::abs(difference) <= 1) {
        return;
    }
    DealMachines(*this);
    BroadcastPlayerTable();
}

void OzeStateMgr::NumberTeamPlayers()
{
    std::array<std::int32_t, OzeGameInfo::kTeams> next = {};
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (!IsValidPlayerSlot(slot)) {
            continue;
        }
        const int team = mGameInfo.GetTeamOfSlot(slot);
        if (team == OzeGameInfo::kCorvale || team == OzeGameInfo::kMercenaries) {
            GetPlayer(slot).mDetails.mTeamOrdinal = next.at(std::size_t(team))++;
        }
        SendPlayerDetails(slot);
    }
}

void OzeStateMgr::ChooseNextMission()
{
    const OzeDataMgr& data = *OzeDataMgr::Get();
    if (mGameInfo.mMapList.IsEmpty()) {
        return;
    }
    BFString& next = mGameInfo.mMapList[0];
    if (mGameInfo.mGameType == OzeGameInfo::kTerroristHunt) {
        next = data.NextTerroristHuntMission(mGameInfo.mCurrentMap);
        mGameInfo.SetCurrentRound(0);
        return;
    }
    const std::int32_t number = mGameInfo.mCampaignMission % CampaignFile::kLastMission + 1;
    const CampaignFile::Missions& missions = data.GetCampaign().mCampaign;
    const auto mission = std::ranges::find(missions, number, &CampaignMission::mMissionNumber);
    if (mGameInfo.mGameType != OzeGameInfo::kCoOpMission || mission == missions.end()) {
        return;
    }
    next = mission->GetFile();
    mGameInfo.mCampaignMission = number;
    const UIMissionData* const menuEntry = data.FindUIMissionData(next);
    mGameInfo.mMissionCounter = menuEntry && menuEntry->mIsInCampaign;
    mGameInfo.SetCurrentRound(0);
    SendMessageToTeamMask1(kWholeGameTeam, kMsgSetMissionName, next);
    BroadcastPlayerTable();
}

void OzeStateMgr::AdvanceMatch()
{
    constexpr int kLongestMatch = 9; // in rounds; longer ones don't end early
    const int rounds = mGameInfo.GetNumberOfRounds();
    const bool isMatch = mGameInfo.mGameType <= OzeGameInfo::kRetrieval && rounds <= kLongestMatch;
    const int won = std::max(mGameInfo.mTeams[OzeGameInfo::kCorvale].roundsWon,
                             mGameInfo.mTeams[OzeGameInfo::kMercenaries].roundsWon);
    const bool isWon = isMatch && won > rounds / 2;
    const OzeScriptMgr* const script = OzeScriptMgr::Get(); // null in some tests
    const bool isComplete = script && script->GetMissionOutcome() == OzeScriptMgr::kComplete;
    const BFString played = mGameInfo.mCurrentMap;
    const bool isChosen = !mChosenMission.IsEmpty();
    if (isChosen) {
        mGameInfo.mMapList[mGameInfo.mCurrentRound] = std::exchange(mChosenMission, {});
    } else if (isComplete) {
        ChooseNextMission();
    }
    if (mGameInfo.HasOneTeam() && (isChosen || !isComplete)) { // a lost mission can be tried again
        mGameInfo.SetCurrentRound(mGameInfo.mCurrentRound);
    } else if (mGameInfo.mCurrentMap == played) {
        isWon ? mGameInfo.NewMatch() : mGameInfo.NextRound();
    } // otherwise ChooseNextMission has already chosen
    OzeRulesMgr::Get()->PromoteWaitingMachines();
    AutoBalanceTeams();
    mGameInfo.mInGame = 0;
    mGameInfo.mFlags[OzeGameInfo::kTeamsLocked] = false;
    BroadcastPlayerTable(); // players who have waited don't know the new round
    SendMessageToTeamMask1(kWholeGameTeam, kMsgRoundEvent, kRoundReset);
}

void OzeStateMgr::AddStatistic(std::uint8_t slot, std::size_t counter, std::int32_t value)
{
    using S = PlayerStatistics;
    if (slot >= kPlayerSlotCount || counter >= S::kCounters) {
        return;
    }
    mPlayers[slot].mDetails.mStatistics.mCounters[counter] += value;
    const int number = mPlayers[slot].mIsOccupied ? mGameInfo.GetTeamOfSlot(slot) : -1;
    if (number < 0) {
        return;
    }
    OzeGameInfo::Team& team = mGameInfo.mTeams[std::size_t(number)];
    if (counter == S::kKills) {
        team.kills += value;
    } else if (counter >= S::kFirstScore && counter <= S::kLastScore) {
        team.score += value;
    } else if (counter == S::kPenalty) {
        team.score -= value;
    }
}

void OzeStateMgr::SetStatistic(std::uint8_t slot, std::size_t counter, std::int32_t value)
{
    if (slot < kPlayerSlotCount && counter < PlayerStatistics::kCounters) {
        AddStatistic(slot, counter, value - mPlayers[slot].mDetails.mStatistics.mCounters[counter]);
    }
}
