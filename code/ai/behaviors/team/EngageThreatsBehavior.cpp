#include "code/ai/behaviors/team/EngageThreatsBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/ScanBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr float kFreeTime = 8;

bool HoldsStanding(const HumanAI& member, const BFVector3& threat)
{
    const CoverPlace cover = member.GetCoverPoint();
    return cover && member.IsSettledAtCoverPoint() && cover.mPoint->mIsHigh &&
           cover.mPoint->IsPointInArc(threat);
}

} // namespace

void EngageThreatsBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStarted, mTimer, mFreeTimer);
}

void EngageThreatsBehavior::KeepFree()
{
    mFreeTimer = kFreeTime;
    mFreeMember = -1;
}

BehaviorOutcome EngageThreatsBehavior::ProcessTeam(FireTeamAI& team)
{
    constexpr float kInterval = 0.5f, kRecent = 30;
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    mFreeTimer -= frameTime;
    mTimer -= frameTime;
    if (mTimer > 0) {
        return false;
    }
    mTimer = kInterval;
    const Points threats = team.mThreats.CollectPositions(BFClockMgr::Get()->GetTime() - kRecent);
    if (!threats.empty()) {
        Assign(team, threats);
        mStarted = true;
        return false;
    }
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        if (member->IsAlive() && !member->KeepsPost() && !member->HasSurrendered()) {
            member->ResetBehaviors();
            member->SetAlertness(Alertness::kWary);
        }
    }
    team.SpreadToCover();
    return true;
}

void EngageThreatsBehavior::Assign(FireTeamAI& team, const Points& threats)
{
    constexpr std::size_t kMost = 8, kMostSuppressors = 2;
    const BFVector3 centre =
        std::accumulate(threats.begin(), threats.end(), BFVector3()) / float(threats.size());
    Members members = team.GetMembers(); // ActingMembers would skip those who already have a task
    std::erase_if(members, [](const BFRef<HumanAI>& member) {
        return !member->IsAlive() || member->IsPlayer() || member->IsOnLadder() || member->IsCaptive() ||
               member->HasSurrendered() || member->KeepsPost() || member->IsThrowing();
    });
    std::ranges::stable_sort(members, {}, [&centre](const BFRef<HumanAI>& member) {
        return BFVector3::DistanceSquared(member->mFeetPosition, centre);
    });
    members.resize(std::min(members.size(), kMost));
    if (members.empty()) {
        return;
    }
    std::size_t suppressors = std::min(members.size() - 1, kMostSuppressors);
    if (mFreeTimer < 0) {
        mFreeTimer = kFreeTime;
        mFreeMember = BFRandom::GetShared().GetIntInRange(0, int(members.size() - suppressors) - 1);
    }
    BFVector3 middle;
    for (const BFRef<HumanAI>& member : members) {
        middle += member->mFeetPosition / float(members.size());
        if (!mStarted) {
            member->ResetBehaviors();
        }
    }
    std::erase_if(members, [this](const BFRef<HumanAI>& member) {
        const bool isBusy =
            !member->IsSettledAtCoverPoint() &&
            (member->IsCurrentBehaviorType(TakeCoverBehavior::kType) || SendIntoCover(*member));
        if (isBusy) {
            KeepFree();
        }
        return isBusy;
    });
    int watcher = 0;
    for (const BFRef<HumanAI>& member : members) {
        const BFVector3& threat = threats[std::size_t(watcher) % threats.size()];
        if (suppressors > 0 && !HoldsStanding(*member, centre)) {
            --suppressors;
            Suppress(*member, centre, threats);
        } else if (watcher++ != mFreeMember && !HoldsStanding(*member, threat)) {
            Watch(*member, threat);
        } else {
            FindFlankCover(*member, middle, centre, threats);
        }
    }
}

bool EngageThreatsBehavior::SendIntoCover(HumanAI& member) const
{
    constexpr float kHere = 1.2f;
    const CoverPlace place = {
        member.mRoom,
        member.mRoom ? member.mRoom->FindNearestCover(member.mFeetPosition, nullptr, kHere) : nullptr};
    if (!place) {
        return false;
    }
    member.ResetBehaviors();
    member.mBehaviors.PushFront(TakeCoverBehavior::At(member, place, kOutOfAction));
    return true;
}

void EngageThreatsBehavior::Suppress(HumanAI& member, const BFVector3& centre, const Points& threats) const
{
    constexpr float kNarrowest = 0.965f, kWidest = 0.5f, kMargin = 0.005f;
    const BFVector3 eye = member.GetEyePosition();
    const BFVector3 direction = (centre + FireTeamAI::kAimHeight - eye).GetNormalized();
    float cosine = kNarrowest;
    for (const BFVector3& threat : threats) {
        cosine = std::min(cosine, direction.Dot((threat + FireTeamAI::kAimHeight - eye).GetNormalized()));
    }
    cosine = std::max(cosine - kMargin, kWidest);
    if (member.IsCurrentBehaviorType(ScanBehavior::kType)) {
        static_cast<ScanBehavior*>(member.mBehaviors.GetCurrent())->SetSector(direction, cosine);
        return;
    }
    auto scan = ScanBehavior::Over(direction, cosine);
    scan->mPriority = kOutOfAction;
    member.ResetBehaviors();
    member.mBehaviors.PushFront(scan);
}

void EngageThreatsBehavior::Watch(HumanAI& member, const BFVector3& threat) const
{
    constexpr float kSpread = kBFPi / 18, kSame = 1;
    if (member.IsCurrentBehaviorType(GuardPositionBehavior::kType) &&
        BFVector3::DistanceSquared(
            static_cast<GuardPositionBehavior*>(member.mBehaviors.GetCurrent())->GetWatchPoint(), threat) <
            kSame) {
        return;
    }
    auto guard = GuardPositionBehavior::Watching(threat, kSpread);
    guard->mPriority = kOutOfAction;
    member.ResetBehaviors();
    member.mBehaviors.PushFront(guard);
}

// Sends the member into cover away from the line between the team and its enemies.
void EngageThreatsBehavior::FindFlankCover(HumanAI& member, const BFVector3& middle, const BFVector3& centre,
                                           const Points& threats) const
{
    constexpr float kAside = 8, kSameHeight = 0.5f, kFarEnough = 4;
    const BFVector3 way = BFVector3{centre.x - middle.x, centre.y - middle.y, 0}.GetNormalized();
    BFVector3 side = {-way.y, way.x, 0};
    side = side.Dot(member.mPosition - middle) < 0 ? -side : side;
    const BFVector3 aim = member.mFeetPosition + side * kAside;
    const CoverPlace held = member.GetCoverPoint(), last = member.GetLastCoverPoint();
    const CoverPlace place = CoverPlace::Choose(member.mRoom, [&](const BFSimCoverPoint& point) {
        const bool isFar = std::ranges::all_of(threats, [&point](const BFVector3& threat) {
            return (threat - point.mPosition).XY().LengthSquared() >= kFarEnough * kFarEnough;
        });
        const bool isFree = &point != held.mPoint && // may look free after a teammate has shared it
                            !member.mFireTeam->IsAnyMemberNear(member.mSimHumanId, point.mPosition);
        return isFree && &point != last.mPoint && isFar && std::abs(point.mPosition.z - aim.z) <= kSameHeight
                   ? BFVector3::DistanceSquared(point.mPosition, aim)
                   : CoverPlace::kUnfit;
    });
    if (place) {
        member.ResetBehaviors();
        member.mBehaviors.PushFront(TakeCoverBehavior::At(member, place, kOutOfAction));
    }
}
