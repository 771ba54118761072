#include "code/main/Company.h"
#include "code/main/GameTrackerLog.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/RivalryObjective.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ReplayMachines.h"

#include <algorithm>

namespace {

using Info = OzeGameInfo;

const Info& GetGame()
{
    return OzeStateMgr::Get()->GetGameInfo();
}

// Whether the slot has a player who is still in the round.
bool IsPlaying(std::uint8_t slot)
{
    const OzePlayerInfo& player = OzeStateMgr::Get()->GetPlayer(slot);
    return player.mIsOccupied && !player.mDetails.mIsOut;
}

template <class IsCounted> int CountSlots(const IsCounted& isCounted)
{
    int count = 0;
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        count += isCounted(slot) ? 1 : 0;
    }
    return count;
}

int CountPlaying(Info::TeamId team)
{
    return CountSlots(
        [team](std::uint8_t slot) { return IsPlaying(slot) && GetGame().GetTeamOfSlot(slot) == int(team); });
}

float GetAccuracy(Info::TeamId team) // percentage of the team's shots that hit
{
    PlayerStatistics sum;
    CountSlots([&](std::uint8_t slot) {
        const bool isMember = GetGame().GetTeamOfSlot(slot) == int(team);
        for (const auto counter : {PlayerStatistics::kShots, PlayerStatistics::kHits}) {
            const auto& counters = OzeStateMgr::Get()->GetPlayer(slot).mDetails.mStatistics.mCounters;
            sum.mCounters[counter] += isMember ? counters[counter] : 0;
        }
        return isMember;
    });
    const auto [shots, hits] =
        std::pair(sum.mCounters[PlayerStatistics::kShots], sum.mCounters[PlayerStatistics::kHits]);
    const int most = std::max(shots, hits);
    return most == 0 ? 0 : 100.0f * float(hits) / float(most);
}

} // namespace

void OzeRulesMgr::RegisterRound()
{
    using R = OzeRulesMgr;
    static constexpr BFHandlerRow<R> kRows[] = {
        {kMsgGameStateChanged, &R::HandleStateChanged, 1}, // before the debriefing shows the time
        {kMsgToggleEndlessItems, &R::HandleToggle},
        {kMsgToggleInvincibleAI, &R::HandleToggle},
        {kMsgToggleGodMode, &R::HandleToggle},
        {kMsgToggleUnnoticedPlayers, &R::HandleToggle},
        {kMsgSetNobodyIsHurt, &R::HandleSwitch},
        {kMsgSetBlindAI, &R::HandleSwitch},
        {kMsgSetSkillLevel, &R::HandleSkillLevel},
        {kMsgRoundWon, &R::HandleRoundWon},
        {kMsgRoundTimerSync, &R::HandleTimerSync},
    };
    RegisterHandlers(*this, kRows);
}

void OzeRulesMgr::Update()
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (!state.IsGameType7()) {
        return;
    }
    if (state.IsMultiplayerOrMode5()) {
        CheckRound();
    } else if (mTimerSeconds != 0 && BFClockMgr::Get()->GetTime() - mTimerStart > float(mTimerSeconds)) {
        mTimerSeconds = 0;
        OzeScriptMgr::Get()->TriggerTimerExpiredForGame();
    }
}

// Every machine checks whether the round is over. The host ends it, a moment later or when its time is up.
void OzeRulesMgr::CheckRound()
{
    constexpr float kMoment = 4;
    const Info& game = GetGame();
    const float now = game.mGameTime;
    const bool isHost = IsAuthority(kPlayersTeam);
    if (isHost) {
        TellTime(now);
    }
    mIsRoundOver = IsWonByType() || IsScoreReached() || IsTeamEliminated();
    if (!isHost) {
        return;
    }
    const bool isTimeUp = game.mTimeLimit > 0 && now >= game.mTimeLimit;
    if ((mIsRoundOver || isTimeUp) && mEndDetected == 0) {
        mEndDetected = now;
    }
    const bool isDue = (mIsRoundOver || isTimeUp) && (isTimeUp || now - mEndDetected >= kMoment);
    const bool isNobodyThere =
        game.CountTeamSlots(Info::kCorvale) + game.CountTeamSlots(Info::kMercenaries) == 0;
    if (isDue || isNobodyThere) {
        EndRound(true);
    }
}

void OzeRulesMgr::TellTime(float now)
{
    constexpr float kWarning = 10, kPeriod = 30;
    const float limit = GetGame().mTimeLimit, left = limit - now;
    const bool isEndNear = limit != 0 && !mHasWarned && left < kWarning;
    if (isEndNear) {
        mHasWarned = true;
        BFClockMgr::Get()->SendTimers(GetMachineMask(kPlayersTeam, kOthers));
        SendMessageToTeamMask1(kPlayersTeam, kMsgRoundTimeWarning, left + 1);
    }
    // The other machines don't know the time of earlier maps, and their clocks are reset or drift.
    if ((mLastTimeSync == 0 && now > 0) || isEndNear || now - mLastTimeSync > kPeriod) {
        mLastTimeSync = now;
        SendMessageToTeamMask3(kWholeGameTeam, kMsgRoundTimerSync, now, mMissionStart, mMissionTime);
        if (OzeNetworkMgr* const network = OzeNetworkMgr::Get()) {
            network->GetLobby().RefreshResults();
        }
    }
}

bool OzeRulesMgr::IsWonByType()
{
    const Info& game = GetGame();
    switch (game.mGameType) {
    case Info::kTeamAdversarial:
        CountTeamPlayers();
        return false;
    case Info::kRivalry:
        UpdateRivalry();
        return false;
    case Info::kRetrieval:
        UpdateCapture();
        return false;
    case Info::kFreeForAll:
        return game.mScoreLimit != 0 &&
               CountSlots([&game](std::uint8_t slot) {
                   const OzePlayerInfo& player = OzeStateMgr::Get()->GetPlayer(slot);
                   return player.mIsOccupied &&
                          player.mDetails.mStatistics.mCounters[PlayerStatistics::kKills] >= game.mScoreLimit;
               }) > 0;
    default:
        return mIsMissionOver;
    }
}

// With respawns, a team's score is its kills; otherwise, the number of its players still in the round.
void OzeRulesMgr::CountTeamPlayers()
{
    Info& game = OzeStateMgr::Get()->GetGameInfo();
    for (const Info::TeamId team : {Info::kCorvale, Info::kMercenaries}) {
        game.mTeams[team].score = game.mAllowRespawns ? game.mTeams[team].kills : CountPlaying(team);
    }
}

bool OzeRulesMgr::IsScoreReached() const
{
    const Info& game = GetGame();
    const int best = std::max(game.mTeams[Info::kCorvale].score, game.mTeams[Info::kMercenaries].score);
    return game.mScoreLimit > 0 && (game.mAllowRespawns || game.mGameType != Info::kTeamAdversarial) &&
           best >= game.mScoreLimit;
}

bool OzeRulesMgr::IsTeamEliminated() const
{
    const Info& game = GetGame();
    if (game.mAllowRespawns) {
        return false;
    }
    if (game.mGameType == Info::kFreeForAll) {
        return CountSlots([](std::uint8_t slot) {
                   return IsPlaying(slot) && OzeStateMgr::Get()->GetSlotObjectId(slot) != -1;
               }) < 2;
    }
    return CountPlaying(Info::kCorvale) == 0 || (!game.HasOneTeam() && CountPlaying(Info::kMercenaries) == 0);
}

int OzeRulesMgr::DecideWinner() const
{
    const Info& game = GetGame();
    const auto& [spectators, corvale, mercenaries, others] = game.mTeams;
    const auto compare = [](auto ours, auto theirs) {
        return ours > theirs ? Info::kCorvale : Info::kMercenaries;
    };
    if (game.HasOneTeam()) {
        return mWinner != -1 ? mWinner : int(IsScoreReached() ? Info::kCorvale : Info::kMercenaries);
    }
    if (corvale.slots == 0 || mercenaries.slots == 0) {
        return mercenaries.slots == 0 ? Info::kCorvale : Info::kMercenaries;
    }
    if (corvale.score != mercenaries.score) {
        return compare(corvale.score, mercenaries.score);
    }
    if (corvale.kills != mercenaries.kills) {
        return compare(corvale.kills, mercenaries.kills);
    }
    const float ours = GetAccuracy(Info::kCorvale), theirs = GetAccuracy(Info::kMercenaries);
    if (ours != theirs) {
        return compare(ours, theirs);
    }
    return BFRandom::GetShared().GetBool() ? Info::kCorvale : Info::kMercenaries;
}

void OzeRulesMgr::EndRound(bool submitsResult, bool showsScores)
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (mIsRoundClosed || !state.IsGameType7()) {
        return;
    }
    mIsRoundOver = true;
    if (GetGame().mGameType == Info::kRivalry) {
        ClearRivalry();
    }
    if (!IsAuthority(kPlayersTeam) || !state.IsMultiplayerOrMode5()) {
        return;
    }
    mIsRoundClosed = true;
    if (state.IsServer()) {
        state.BroadcastStatistics(OzeStateMgr::kAllTeams);
        state.SendAwardState();
    }
    if (state.IsGameMode5()) {
        EndMission();
        return;
    }
    SendMessageToTeamMask1(kWholeGameTeam, kMsgRoundWon, DecideWinner());
    if (OzeNetworkMgr* const network = OzeNetworkMgr::Get(); network && submitsResult) {
        network->GetLobby().SubmitResults();
    }
    if (showsScores) {
        SendMessageToTeamMask1(kWholeGameTeam, kMsgRoundEvent, std::int32_t(BFGameStateMgr::kRoundEnded));
    }
    GameTrackerLog::WriteEndOfRound(mWinner);
}

void OzeRulesMgr::EndMission() // ends it on this machine only
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.PushState();
    PostToLocalSlot(kMsgSetGameState,
                    BFGameStateMgr::ReplaceGameType(state.GetStateValue(), BFGameStateMgr::kTypeEnded));
}

void OzeRulesMgr::HandleRoundWon(const BFGameMessage& message)
{
    std::int32_t winner = -1;
    if (!message.Read(winner)) {
        return;
    }
    if (std::uint32_t(winner) > Info::kMercenaries) {
        message.Refuse();
        return;
    }
    if (IsReplayPlaying()) {         // no script runs in a replay
        mChoice.mIsCampaign = false; // nothing is unlocked a second time
        OzeScriptMgr::Get()->DeclareOutcome(OzeScriptMgr::Outcome(winner));
        return;
    }
    mWinner = winner;
    ++OzeStateMgr::Get()->GetGameInfo().mTeams[std::size_t(winner)].roundsWon;
}

// Corrects a machine whose clock has fallen behind, and its round time, which follows that clock.
void OzeRulesMgr::TellClock(std::uint8_t machine) const
{
    BFClockMgr::Get()->SendTimersToMachine(machine);
    PostToMachine(machine, kMsgRoundTimerSync, GetGame().mGameTime, mMissionStart, mMissionTime);
}

void OzeRulesMgr::HandleTimerSync(const BFGameMessage& message)
{
    constexpr float kAge = 1; // the host updates its time once a second
    float now = 0, start = 0, played = 0;
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.IsServer() || !message.Read(now, start, played)) {
        return;
    }
    mMissionStart = start;
    mMissionTime = played;
    if (!state.IsGameType7()) { // the player waits for the next round
        state.GetGameInfo().mGameTime = now;
        return;
    }
    const float ahead = GetMissionTime() - now;
    if (ahead < 0 || ahead > 2 * kAge) { // clocks of slow machines fall behind
        mMissionStart += ahead - kAge / 2;
    }
}

OzeRulesMgr::StartCondition OzeRulesMgr::GetStartCondition() const
{
    const Info& game = GetGame();
    const std::uint32_t ours = game.CountTeamSlots(Info::kCorvale),
                        theirs = game.CountTeamSlots(Info::kMercenaries);
    switch (game.mGameType) {
    case Info::kTeamAdversarial:
    case Info::kRivalry:
    case Info::kRetrieval:
        if (!game.mIsRanked) {
            return ours != 0 && theirs != 0 ? kMayStart : kEmptyTeam;
        }
        return ours != theirs ? kUnevenTeams : ours < 2 ? kTooFewPlayers : kMayStart;
    case Info::kFreeForAll:
        return ours + theirs > 0 ? kMayStart : kNoPlayers;
    case Info::kCoOpMission:
    case Info::kTerroristHunt:
        return ours > 0 ? kMayStart : kNobodyPlays;
    default:
        return kMayStart;
    }
}

void OzeRulesMgr::StopGameTimer()
{
    mMissionTime = BFClockMgr::Get()->GetTime() - mMissionStart;
}

void OzeRulesMgr::StartGameTimer()
{
    mMissionStart = BFClockMgr::Get()->GetTime() - mMissionTime;
}

void OzeRulesMgr::SetGameTimer(int seconds)
{
    mTimerSeconds = seconds;
    mTimerStart = BFClockMgr::Get()->GetTime();
    SendMessageToTeamMask1(kPlayersTeam, kMsgStartHudTimer, float(seconds));
}

void OzeRulesMgr::ShowGameTimer() const
{
    if (mTimerSeconds != 0) {
        const float left = mTimerStart + float(mTimerSeconds) - BFClockMgr::Get()->GetTime();
        SendMessageToTeamMask1(kPlayersTeam, kMsgStartHudTimer, left);
    }
}

float OzeRulesMgr::GetMissionTime() const
{
    return BFGameStateMgr::Get()->IsGameType7() ? BFClockMgr::Get()->GetTime() - mMissionStart : mMissionTime;
}

void OzeRulesMgr::SetMissionOutcome(int side)
{
    mIsMissionOver = true;
    mWinner = side;
}

void OzeRulesMgr::HandleStateChanged(const BFGameMessage& message)
{
    std::uint32_t state = 0, oldState = 0;
    if (!message.Read(state, oldState) ||
        BFGameStateMgr::GetGameType(state) == BFGameStateMgr::GetGameType(oldState)) {
        return;
    }
    switch (BFGameStateMgr::GetGameType(state)) {
    case BFGameStateMgr::kTypePlaying:
        StartGameTimer();
        break;
    case BFGameStateMgr::kTypeEnded:
        StopGameTimer();
        break;
    case BFGameStateMgr::kTypeFrontEnd:
        mObjectives.clear();
        break;
    default:
        break;
    }
}

bool OzeRulesMgr::TestSwitch(Switch which) const
{
    return mSwitches[which] && (which == kNobodyIsHurt || BFGameStateMgr::Get()->IsOfflineGame());
}

void OzeRulesMgr::HandleToggle(const BFGameMessage& message)
{
    std::uint8_t& which = mSwitches[message.GetID() - kMsgToggleEndlessItems + kEndlessItems];
    which = !which;
}

void OzeRulesMgr::HandleSwitch(const BFGameMessage& message)
{
    bool isOn = false;
    if (message.Read(isOn)) {
        mSwitches[message.GetID() == kMsgSetNobodyIsHurt ? kNobodyIsHurt : kBlindAI] = isOn;
    }
}

void OzeRulesMgr::HandleSkillLevel(const BFGameMessage& message)
{
    message.Read(mDifficultyLevel);
}
