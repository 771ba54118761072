// Statistics and awards, which the host of a match counts and sends to the others at intervals.
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/StatisticsSnapshot.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/simulation/SlotMasks.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <algorithm>

namespace {

using S = PlayerStatistics;

bool IsInMatch(const OzeGameInfo& game, std::uint8_t slot)
{
    const int team = game.GetTeamOfSlot(slot);
    return team == OzeGameInfo::kCorvale || team == OzeGameInfo::kMercenaries;
}

} // namespace

void OzeStateMgr::RegisterAwards()
{
    using M = OzeStateMgr;
    static constexpr BFHandlerRow<M> kRows[] = {
        {kMsgRoundEvent, &M::HandleRoundEvent},    {kMsgStatisticsSnapshot, &M::HandleStatistics},
        {kMsgAwardAHolder, &M::HandleAwardHolder}, {kMsgAwardBHolder, &M::HandleAwardHolder},
        {kMsgAwardCHolder, &M::HandleAwardHolder}, {kMsgAwardState, &M::HandleAwardState},
    };
    RegisterHandlers(*this, kRows);
}

void OzeStateMgr::HandleRoundEvent(const BFGameMessage& message)
{
    std::int32_t event = 0;
    if (message.Read(event)) {
        const float now = BFClockMgr::Get()->GetTime();
        const auto first = OzeGameInfo::kSpectators; // those who joined during loading have no scores
        mHostTimers = {IsServer() && event == kRoundStarted, first, now, now};
    }
}

void OzeStateMgr::UpdateHostTimers()
{
    constexpr float kStatisticsPeriod = 2, kAwardPeriod = 15;
    if (!mHostTimers.isOn || !IsServer()) {
        return;
    }
    const float now = BFClockMgr::Get()->GetTime();
    if (now - mHostTimers.lastStatistics >= kStatisticsPeriod) {
        BroadcastStatistics(int(mHostTimers.nextTeam));
        mHostTimers.nextTeam = (mHostTimers.nextTeam + 1) % OzeGameInfo::kTeams;
        mHostTimers.lastStatistics = now;
    }
    if (now - mHostTimers.lastAwards >= kAwardPeriod) {
        SendAwardState();
        mHostTimers.lastAwards = now;
    }
}

void OzeStateMgr::BroadcastStatistics(int team)
{
    const auto& teams = mGameInfo.mTeams;
    const std::uint64_t slots = team == kAllTeams ? teams[OzeGameInfo::kSpectators].slots |
                                                        teams[OzeGameInfo::kCorvale].slots |
                                                        teams[OzeGameInfo::kMercenaries].slots
                                                  : teams.at(std::size_t(team)).slots;
    const std::uint64_t host = std::uint64_t(1) << BFGameRulesMgr::Get()->GetAuthority(kPlayerTableTeam);
    const std::uint64_t machines = PackTwoBitFlags(slots) & ~host;
    if (machines == 0) {
        return;
    }
    const auto snapshot = BFRef<StatisticsSnapshot>::Take(new StatisticsSnapshot);
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (IsValidPlayerSlot(slot) && IsInMatch(mGameInfo, slot)) {
            const OzePlayerDetails& player = mPlayers[slot].mDetails;
            snapshot->mEntries.push_back({slot, player.mStatistics, std::uint8_t(player.mPlayerClass)});
        }
    }
    for (std::size_t i = 0; i < snapshot->mTeams.size(); ++i) {
        const OzeGameInfo::Team& side = teams[OzeGameInfo::kCorvale + i];
        snapshot->mTeams[i] = {side.score, side.kills};
    }
    const BFRef<BFGameMessage> message =
        BFGameMessage::Create(kMsgStatisticsSnapshot, BFRef<BFStreamable>(snapshot));
    message->SetDestinationMask(machines);
    OzeMessageMgr::Get()->PostIfAuthority(kPlayerTableTeam, *message);
}

void OzeStateMgr::HandleStatistics(const BFGameMessage& message)
{
    BFRef<StatisticsSnapshot> snapshot;
    if (IsServer() || !message.Read(snapshot)) {
        return;
    }
    for (const StatisticsSnapshot::Entry& entry : snapshot->mEntries) {
        if (IsValidPlayerSlot(entry.slot)) {
            mPlayers[entry.slot].mDetails.mStatistics.Assign(entry.statistics);
            mPlayers[entry.slot].mDetails.mPlayerClass = entry.playerClass;
        }
    }
    for (std::size_t i = 0; i < snapshot->mTeams.size(); ++i) {
        OzeGameInfo::Team& side = mGameInfo.mTeams[OzeGameInfo::kCorvale + i];
        side.score = snapshot->mTeams[i].score;
        side.kills = snapshot->mTeams[i].kills;
    }
}

std::int32_t OzeStateMgr::GetLeastWounds() const
{
    constexpr std::size_t kFewPlayers = 4;
    constexpr std::int32_t kNever = 99999;
    constexpr float kPerPlayerAndSecond = 0.0027766668f;
    const std::size_t players = CountPlayers();
    const auto expected = std::int32_t(float(players) * mGameInfo.mTimeLimit * kPerPlayerAndSecond);
    return players < kFewPlayers ? kNever : std::max(expected, 10) - 1;
}

void OzeStateMgr::ResetAward(AwardKind kind)
{
    constexpr std::int32_t kLongLife = 119999, kStreak = 1; // values to beat; kLongLife is in ms
    mAwards[kind] = {kNoPlayerSlot, kind == kLongestLife  ? kLongLife
                                    : kind == kSteadyHand ? kStreak
                                                          : GetLeastWounds()};
}

void OzeStateMgr::ResetAwards()
{
    for (const AwardKind kind : {kLongestLife, kSteadyHand, kMostShotAt}) {
        ResetAward(kind);
    }
}

void OzeStateMgr::UpdateAwards()
{
    if (!IsServer() || mGameInfo.HasOneTeam()) {
        return;
    }
    const auto before = mAwards;
    int neverDied = 0;
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (!IsValidPlayerSlot(slot)) {
            for (const AwardKind kind : {kLongestLife, kSteadyHand, kMostShotAt}) {
                if (mAwards[kind].holder == slot) {
                    ResetAward(kind);
                }
            }
        } else if (IsInMatch(mGameInfo, slot)) {
            constexpr std::int32_t kIdle = 60000; // ms without doing damage until the time alive restarts
            auto& counters = mPlayers[slot].mDetails.mStatistics.mCounters;
            if (mAwards[kMostShotAt].holder == slot && counters[S::kKills] >= counters[S::kHostileDeaths]) {
                ResetAward(kMostShotAt);
            }
            neverDied += counters[S::kDeaths] == 0 ? 1 : 0;
            if (counters[S::kTimeSinceDamage] > kIdle) {
                counters[S::kTimeAlive] = 0;
            }
            counters[S::kLongestTimeAlive] =
                std::max(counters[S::kLongestTimeAlive], counters[S::kTimeAlive]);
            counters[S::kBestHitStreak] = std::max(counters[S::kBestHitStreak], counters[S::kHitStreak]);
        }
    }
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (IsValidPlayerSlot(slot) && IsInMatch(mGameInfo, slot)) {
            CompeteForAwards(slot, neverDied <= 1);
        }
    }
    TellNewHolders(before);
}

void OzeStateMgr::CompeteForAwards(std::uint8_t slot, bool hasLongestLife)
{
    const auto& counters = mPlayers[slot].mDetails.mStatistics.mCounters;
    const auto compete = [this, slot](AwardKind kind, std::int32_t value) {
        if (value > mAwards[kind].value) {
            mAwards[kind] = {slot, value};
        }
    };
    if (hasLongestLife) {
        compete(kLongestLife, counters[S::kLongestTimeAlive]);
    }
    compete(kSteadyHand, counters[S::kBestHitStreak]);
    const std::int32_t wounds = counters[S::kHostileDeaths];
    if (counters[S::kKills] < wounds) {
        Award& award = mAwards[kMostShotAt];
        compete(kMostShotAt, wounds);
        if (wounds == award.value && award.holder != slot) {
            award.holder = kNoPlayerSlot; // a tie has no holder
        }
    }
}

void OzeStateMgr::TellNewHolders(const std::array<Award, kAwardCount>& before)
{
    constexpr std::array kTexts = {TextId(104, 125), TextId(104, 126), TextId(104, 124)};
    for (std::size_t i = 0; i < mAwards.size(); ++i) {
        const std::uint8_t holder = mAwards[i].holder;
        if (holder == before[i].holder) {
            continue;
        }
        SendMessageToTeamMask1(kPlayerTableTeam, std::uint16_t(kMsgAwardAHolder + i), holder);
        if (IsValidPlayerSlot(holder) && OzeNetworkMgr::Get() && BFStrMgr::Get()) {
            const BFString& name = mPlayers[holder].mDetails.mName;
            BFStrMgr& texts = *BFStrMgr::Get();
            OzeNetworkMgr::Get()->SendServerText(i == kMostShotAt
                                                     ? name + " " + texts.GetString(kTexts[i])
                                                     : texts.FormatWithText(kTexts[i], name.GetText()));
        }
    }
}

void OzeStateMgr::SendAwardState()
{
    if (IsServer()) {
        const auto& [first, second, third] = mAwards;
        SendMessageToTeamMask1(kPlayerTableTeam, kMsgAwardState, first.holder, first.value, second.holder,
                               second.value, third.holder, third.value);
    }
}

void OzeStateMgr::HandleAwardHolder(const BFGameMessage& message)
{
    if (std::uint8_t holder = 0; !IsServer() && message.Read(holder)) {
        mAwards[std::size_t(message.GetID() - kMsgAwardAHolder)].holder = holder;
    }
}

void OzeStateMgr::HandleAwardState(const BFGameMessage& message)
{
    std::array<Award, kAwardCount> awards;
    auto& [first, second, third] = awards;
    if (!IsServer() &&
        message.Read(first.holder, first.value, second.holder, second.value, third.holder, third.value)) {
        mAwards = awards;
    }
}
