// The update of a fire team, once per frame.
#include "code/ai/FireTeamAI.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/behaviors/agent/ClimbLadderBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/SecureAreaBehavior.h"
#include "code/ai/behaviors/team/SquadMemberOrderBehavior.h"
#include "code/ai/behaviors/team/TeamEngageBehavior.h"
#include "code/ai/behaviors/team/TeamFollowLeaderBehavior.h"
#include "code/ai/behaviors/team/TeamMoveToBehavior.h"
#include "code/ai/behaviors/team/TeamPathBehavior.h"
#include "code/ai/behaviors/team/TeamPatrolZoneBehavior.h"
#include "code/ai/behaviors/team/TeamRushToBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <array>

namespace {

bool FiresLoudly(const HumanAI& agent)
{
    const Firearm* const gun = agent.IsAlive() ? agent.mSimHuman->mInventory.GetSelectedWeapon() : nullptr;
    return gun && gun->IsInUse() && !gun->IsSuppressed();
}

} // namespace

FireTeamAI::FireTeamAI(const BFString& name) : AIUnit(name), mSerial(0) {}

FireTeamAI::~FireTeamAI()
{
    mBehaviors.Clear();
    for (const BFRef<HumanAI>& member : mMembers) {
        member->mFireTeam = nullptr; // agents from a pool live on
    }
}

void FireTeamAI::ClearBehaviors()
{
    mBehaviors.Clear();
    mProceedSignal = mFormationSuspended = false;
}

void FireTeamAI::Update()
{
    UpdateLadderFlags();
    if (mMembers.empty()) {
        return;
    }
    RebuildPlayerPositions();
    for (const BFRef<HumanAI>& member : mMembers) {
        member->PrepareControls();
    }
    if (mUpdateCount++ == 0) {
        Begin();
    }
    UpdateThreats();
    CountMembers();
    if (mAliveCount == 0) {
        mBehaviors.Clear();
    } else {
        ReplaceUnfitLeader();
        HumanAI* const player = GetFirstPlayerMember();
        if (!mFormationSuspended) {
            RankMembers(player);
        }
        if (mAILed) {
            DecideAsAI();
        } else {
            DecideAsSquad(player && player->IsAlive() ? player : nullptr);
        }
        mBehaviors.ProcessTeam(*this);
        UpdateFormation();
        ProcessCorpseReports();
    }
    for (std::size_t i = 0; i < mMembers.size(); ++i) { // by index: an update may change the team
        const BFRef<HumanAI> member = mMembers[i];
        member->Update();
    }
}

void FireTeamAI::UpdateLadderFlags()
{
    mMemberOnLadder =
        std::ranges::any_of(mMembers, [](const BFRef<HumanAI>& member) { return member->IsOnLadder(); });
    mLadderInUse = mMemberOnLadder || std::ranges::any_of(mMembers, [](const BFRef<HumanAI>& member) {
                       return member->IsCurrentBehaviorType(ClimbLadderBehavior::kType);
                   }); // members who are still walking to a ladder can take orders
    for (const HumanAI* const led : GetAttachedAgents()) {
        mLadderInUse |= led->mFireTeam && led->mFireTeam->mLadderInUse;
        mMemberOnLadder |= led->mFireTeam && led->mFireTeam->mMemberOnLadder;
    }
}

// Paths avoid the surroundings of players who face an enemy, as they are about to fire.
void FireTeamAI::RebuildPlayerPositions()
{
    constexpr float kRadius = 1;
    mPlayerPositions.clear();
    for (const BFRef<HumanAI>& member : mMembers) {
        if (member->IsPlayer() && member->IsAlive() && member->mAwareness->GetPrimaryThreat()) {
            mPlayerPositions.push_back({member->mPosition, kRadius});
        }
    }
}

void FireTeamAI::Begin()
{
    constexpr float kAhead = 10;
    HumanAI& first = *mMembers[0];
    SetLeader(first);
    AssignFormationSlots(first.mPosition, first.mPosition + first.mForward * kAhead);
    for (const BFRef<HumanAI>& member : mMembers) {
        if (!mAILed && !member->IsPlayer()) {
            member->SetAlertness(Alertness::kCombat);
        }
    }
}

void FireTeamAI::CountMembers()
{
    std::size_t alive = 0, wounded = 0;
    for (const BFRef<HumanAI>& member : mMembers) {
        if (member->IsAlive()) {
            ++alive;
            wounded += member->mSimHuman->IsWounded();
        }
    }
    if (wounded > mWoundedCount && !mAILed && mUpdateCount > 1) {
        PostTeamEvent(kMateIsWounded);
    }
    mWoundedCount = std::max(mWoundedCount, wounded);
    for (; alive < mAliveCount; --mAliveCount) {
        RaiseSuppressionAll();
    }
    mAliveCount = alive;
    if (const HumanAI* const leader = GetLeader()) {
        mLastLeaderPosition = leader->mPosition;
    }
}

// A leader on a ladder stays in charge: the others follow.
void FireTeamAI::ReplaceUnfitLeader()
{
    const HumanAI* const leader = GetLeader();
    if (leader && leader->mFireTeam == this && leader->IsFit()) {
        return;
    }
    if (const std::vector<BFRef<HumanAI>> acting = ActingMembers(); !acting.empty()) {
        SetLeader(*acting[0]);
    }
}

// The player goes first, then escorted hostages and the squad. Of other teams, the one sent last goes first.
void FireTeamAI::RankMembers(const HumanAI* player) const
{
    constexpr int kTeams = 100, kSquad = 10, kLed = 5;
    for (const BFRef<HumanAI>& member : mMembers) {
        const auto slot = int(member->mFormationSlot);
        member->SetWayRankKeepingLeader(member->mEscortLeader.IsSet() ? kLed // ahead of resting teammates
                                        : mAILed                      ? kTeams * (mSerial + 1) + slot
                                        : member.Get() == player      ? 0
                                        : player                      ? kSquad + slot
                                                                      : kSquad * (mSerial + 1) + slot);
    }
}

void FireTeamAI::DecideAsAI()
{
    ApplySecondaryOrderMode();
    HumanAI* const leader = GetLeader();
    if (!leader || !leader->mSimHuman) {
        return;
    }
    const bool isHostage = leader->Is(ActorSide::Hostage);
    CallToArms();
    const bool isPatrolling = mBehaviors.IsCurrentType(TeamPathBehavior::kType) ||
                              mBehaviors.IsCurrentType(TeamPatrolZoneBehavior::kType);
    // A patrol must not walk on with its back to the enemy.
    const bool hasEnemy =
        mAlertLevel == kAlert && !std::ranges::all_of(mThreats.GetAll(), &Threat::mIsHearsay);
    const bool hasToFight = mBehaviors.IsEmpty() || (isPatrolling && hasEnemy);
    if (mAlertLevel > kCalm && hasToFight && mUpdateCount > kFirstUpdates && mEngagementMode != kCarryOn &&
        !isHostage) {
        mBehaviors.PushFront(MakeBehavior<TeamEngageBehavior>());
    }
    if (isHostage && mInvestigation) { // hostages only look there
        if (!leader->IsCurrentBehaviorType(TakeCoverBehavior::kType) &&
            leader->mSimHuman->mRole.mActorState != HumanRole::kHeldHostage &&
            leader->IsPointInRoomGroup(mInvestigation->mPoint)) {
            leader->GlanceAt(mInvestigation->mPoint, true);
        }
        mInvestigation.reset();
    }
    if (mInvestigateEnabled && !mAIDisabled && mInvestigation && mEngagementMode == kFollow &&
        (mBehaviors.IsEmpty() || (isPatrolling && !hasToFight))) {
        if (ShouldInvestigate()) {
            mBehaviors.PushFront(
                MakeBehavior<TeamRushToBehavior>(mInvestigation->mPoint, mInvestigation->mIsUrgent));
        }
        mInvestigation.reset();
    }
}

// Alerts members who don't see the enemy that their team fights, or that another team beside them fires at.
void FireTeamAI::CallToArms()
{
    if (mThreats.IsEmpty()) {
        return;
    }
    const PlatoonAI* const platoon =
        OzeAIMgr::Get()->GetPlatoon(std::uint32_t(mCompanyIndex), std::uint32_t(mPlatoonIndex));
    for (const BFRef<HumanAI>& member : mMembers) {
        const auto hearsShots = [&member](const BFRef<FireTeamAI>& team) {
            return std::ranges::any_of(team->GetMembers(), [&member](const BFRef<HumanAI>& other) {
                return FiresLoudly(*other) && member->IsInRoom(other->mRoom);
            });
        };
        if (member->IsAtEase() &&
            (mAlertLevel == kAlert || (platoon && std::ranges::any_of(platoon->mFireTeams, hearsShots)))) {
            member->CallToArms();
        }
    }
}

bool FireTeamAI::ShouldInvestigate() const
{
    constexpr float kLongestAge = 20, kRange = 150;
    const HumanAI& leader = *GetLeader();
    const bool isRecent =
        BFClockMgr::Get()->GetTime() - mInvestigation->mTime <= kLongestAge &&
        BFVector3::DistanceSquared(mInvestigation->mPoint, leader.mPosition) <= kRange * kRange;
    return mAlertLevel <= kCalm && (mInvestigation->mIsUrgent || isRecent) &&
           leader.IsPointInRoomGroup(mInvestigation->mPoint);
}

void FireTeamAI::DecideAsSquad(HumanAI* player)
{
    static constexpr std::array kOrders = {TeamFollowLeaderBehavior::kType, SecureAreaBehavior::kType,
                                           ClearRoomBehavior::kType, TeamMoveToBehavior::kType,
                                           SquadMemberOrderBehavior::kType};
    constexpr float kDelay = 0.2f;
    OzeAIMgr& ai = *OzeAIMgr::Get();
    ApplyPrimaryOrderMode(player);
    ApplySecondaryOrderMode();
    if (player && mPrimaryOrderMode == kHold && CountActiveMembers() == 1) {
        SetPrimaryOrderMode(kFollow, kDelay, true);
    }
    AnnounceThreats(player);
    if (player && mBehaviors.IsEmpty()) {
        if (!ai.mSquadAIDisabled && !OzeSimulationMgr::IsInScene()) {
            mBehaviors.PushFront(MakeBehavior<TeamFollowLeaderBehavior>());
            ai.mCurrentOrder = OzeAIMgr::kNoOrder;
        }
        return;
    }
    const Behavior* const current = mBehaviors.GetCurrent();
    const bool isOrdered = current && std::ranges::find(kOrders, current->GetType()) != kOrders.end();
    if (mSecondaryMode == kHoldFire && mEngagementMode != kCarryOn && mAlertLevel > kCalm && mMayAlert &&
        !isOrdered) {
        PostTeamEvent(kTeamSeesEnemy);
        PostTeamEvent(kTeamHolds);
        mBehaviors.PushFront(MakeBehavior<SecureAreaBehavior>(!player));
        ai.mCurrentOrder = OzeAIMgr::kNoOrder;
        mPrimaryOrderMode = mEngagementMode = kHold;
    }
}

// Without a living player, the squad itself has to report that there are too many enemies.
void FireTeamAI::AnnounceThreats(const HumanAI* player)
{
    constexpr float kQuiet = 15, kPause = 2;
    constexpr int kMany = 15;
    const float now = BFClockMgr::Get()->GetTime();
    if (mThreats.IsEmpty()) {
        mAnnounceThreats = true;
    } else if (player) {
        mLastThreatSeen = now;
    } else if (now - mLastThreatSeen > kQuiet) {
        if (mAnnounceThreats && now - mVoiceTime > kPause && mThreatAckCount > kMany) {
            PostTeamEvent(kTeamIsOverrun);
            mAnnounceThreats = false;
        }
        mThreatAckCount = 0;
        mLastThreatSeen = now;
    }
}
