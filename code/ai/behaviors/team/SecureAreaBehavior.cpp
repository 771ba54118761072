#include "code/ai/behaviors/team/SecureAreaBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/AdvanceBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/SuppressFireBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/simulation/human/SimHuman.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

void SecureAreaBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStarted, mToThreats, mReminderTimer, mRegroupTimer);
}

BehaviorOutcome SecureAreaBehavior::ProcessTeam(FireTeamAI& team)
{
    constexpr float kDelay = 0.2f, kRegroupInterval = 5;
    const HumanAI* const first = team.GetFirstPlayerMember();
    const HumanAI* const player = first && first->IsAlive() ? first : nullptr;
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    const auto resetAll = [&team] {
        for (const BFRef<HumanAI>& member : team.GetMembers()) {
            member->ResetBehaviors();
        }
    };
    if (team.mEngagementMode != FireTeamAI::kHold) {
        if (team.mEngagementMode != FireTeamAI::kCarryOn) {
            resetAll();
        }
        return true;
    }
    if (player && mRegroupTimer > 0 && (mRegroupTimer -= frameTime) <= 0) {
        if (IsPlayerFarAway(team, *player)) {
            team.SetPrimaryOrderMode(FireTeamAI::kFollow, kDelay, true);
            resetAll();
            return true;
        }
        mRegroupTimer = kRegroupInterval;
    }
    if (player && mReminderTimer > 0 && (mReminderTimer -= frameTime) <= 0) {
        Remind(team);
    }
    if (!std::exchange(mStarted, true)) {
        Start(team, player);
    }
    return false;
}

// Measures the distance along the path that a teammate would have to take.
bool SecureAreaBehavior::IsPlayerFarAway(const FireTeamAI& team, const HumanAI& player) const
{
    constexpr float kLongestWay = 65, kOtherFloor = 4;
    const auto members = team.ActingMembers(&player);
    const auto mate = std::ranges::find_if(
        members, [](const BFRef<HumanAI>& member) { return !member->IsPlayer() && member->mRoom; });
    if (mate == members.end() || !player.mRoom) {
        return false;
    }
    NMPathFinder finder(BFSimScene::Get()->GetNavMesh());
    finder.mDangers = &team.mPlayerPositions;
    const bool isOnOtherFloor = std::abs((*mate)->mPosition.z - player.mPosition.z) > kOtherFloor;
    return finder.FindPath({(*mate)->mPosition, (*mate)->mRoom->GetID()},
                           {player.mPosition, player.mRoom->GetID()},
                           nullptr) > (isOnOtherFloor ? kLongestWay / 2 : kLongestWay);
}

void SecureAreaBehavior::Remind(const FireTeamAI& team)
{
    constexpr float kInterval = 180;
    mReminderTimer = kInterval;
    if (team.GetLeader() && !BFGameStateMgr::Get()->IsMultiplayer()) {
        PostToLocalSlot(kMsgTeamVoiceCue, team.GetLeader()->mSimHumanId, kCueWaiting);
    }
}

void SecureAreaBehavior::Start(FireTeamAI& team, const HumanAI* player)
{
    const bool suppresses = !team.mAILed && team.mSecondaryMode == FireTeamAI::kSuppress;
    const Threat* const suppressed = suppresses ? team.mThreats.GetLatest() : nullptr;
    const bool mayAdvance =
        !team.mAILed && !player && team.mSecondaryMode != FireTeamAI::kHoldFire && !team.mThreats.IsEmpty();
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        if (member->IsPlayer()) {
            continue;
        }
        member->ResetBehaviors();
        if (mToThreats) {
            Face(team, *member, suppressed, mayAdvance);
        }
    }
    mReminderTimer = player && !suppressed ? 60.0f : -1.0f;
    mRegroupTimer = player && !suppressed ? 15.0f : 0.0f;
}

void SecureAreaBehavior::Face(FireTeamAI& team, HumanAI& member, const Threat* suppressed,
                              bool mayAdvance) const
{
    constexpr float kRadius = 10.01f, kShortWay = 2, kNarrow = kBFPi / 12, kAhead = kBFPi / 6;
    BFRandom& random = BFRandom::GetShared();
    const float now = BFClockMgr::Get()->GetTime();
    const bool isShooter = suppressed && team.NearestMember(suppressed->mPosition) == &member;
    const Threat* const nearest = isShooter ? suppressed : team.mThreats.GetNearest(member.mPosition);
    const BFVector3 point =
        nearest ? nearest->mPosition : team.GetInvestigatePoint().value_or(member.mPosition);
    if (mayAdvance && random.GetBool() && member.IsPointInRoomGroup(point)) {
        member.mBehaviors.PushFront(MakeBehavior<AdvanceBehavior>(point, kShortWay));
    }
    auto guard = GuardPositionBehavior::Watching(team.GetWatchPoint(member), kNarrow);
    guard->mEndTime = now + random.GetFloatInRange(1, 3);
    member.mBehaviors.PushFront(guard);
    member.mBehaviors.PushFront(TakeCoverBehavior::From(point, kRadius));
    if (isShooter &&
        AngleBetweenDirections(point - member.mPosition, member.mSimHuman->GetViewDirection()) <= kAhead) {
        member.mBehaviors.PushFront(
            SuppressFireBehavior::At(point + FireTeamAI::kAimHeight, now + random.GetFloatInRange(3, 7)));
    }
}
