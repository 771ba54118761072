// Short glances aside, and the search for an open direction to look in.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/FollowBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/core/BFTurnLeft.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <array>

namespace {

constexpr float kStep = kBFPi / 4; // between two directions of a scan

} // namespace

void HumanAI::StartGlanceSequence(const BFVector3& direction, float spread, float interval)
{
    const float first = BFRandom::GetShared().GetFloatInRange(0.6f, 1.4f) * interval;
    mLook.mGlancing = true;
    mLook.mGlanceInterval = interval;
    mLook.mNextGlanceTime = BFClockMgr::Get()->GetTime() + first;
    mLook.mGlanceSpread = spread;
    mLook.mGlanceDirection = direction;
    if (mLook.mLookPriority <= AgentLook::kScan) {
        SetLookDirection(direction, AgentLook::kScan);
    }
}

void HumanAI::GlanceAt(const BFVector3& point, bool isUrgent)
{
    constexpr float kInterval = 3, kBehind = -0.5f, kAside = 0.01f, kForwardShare = 0.1f;
    constexpr float kUrgentTurnRate = 2 * kBFPi / 3;
    const float now = BFClockMgr::Get()->GetTime();
    const CoverPlace cover = GetCoverPoint();
    if (!IsAlive() || IsPlayer() || !mSimHuman->IsInWorld() || mSimHuman->GetStance() == kProne ||
        (cover && (IsLeaning() || cover.mPoint->IsPointInArc(point))) || !IsInterruptible(isUrgent) ||
        now - mLook.mLastGlanceTime < kInterval) {
        return;
    }
    const BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(point, false, 0.1f);
    const BFSimPortal* const doorway =
        room && mRoom && room != mRoom ? FindNearestDoorway(*mRoom, point) : nullptr;
    mLook.mGlanceTarget = doorway ? doorway->mCentre : point;
    mLook.mLastGlanceTime = now;
    BFVector3 way = mLook.mGlanceTarget - mPosition;
    way.z = 0;
    way.Normalize();
    const float ahead = way.Dot(mForward);
    if (isUrgent && ahead <= kBehind) {
        mSimHuman->SendMessage22(); // half a turn; the look request corrects the rest
        mLook.mMoveDirection = way;
        SetLookDirection(way, AgentLook::kGlance);
        return;
    }
    if (ahead < kAside) {
        way = (mSideAxis * (way.Dot(mSideAxis) < 0 ? -1.0f : 1.0f) + way * kForwardShare).GetNormalized();
    }
    if (!mLook.mGlanceUntilFacing) {
        SetLookDirection(way, AgentLook::kGlance);
        mLook.mGlanceUntilFacing = mLook.mGlancing = true;
        mLook.mMaxTurnRate = isUrgent ? kUrgentTurnRate : mLook.mMaxTurnRate;
    }
    if (mLook.mGlanceInterval > 0) {
        mLook.mNextGlanceTime = now + BFRandom::GetShared().GetFloatInRange(5, 10);
    }
}

// Avoids staring at a wall: looks at the middle of the widest open side.
void HumanAI::ScanForOpening()
{
    constexpr float kRange = 10, kOpen = 3, kEyes = 1.8f, kFarAway = 20, kSweepShare = 0.6f;
    constexpr std::size_t kAll = 8, kFront = 5;
    mLook.mRescanRequested = false;
    auto* const guard = IsCurrentBehaviorType(GuardPositionBehavior::kType)
                            ? static_cast<GuardPositionBehavior*>(mBehaviors.GetCurrent())
                            : nullptr;
    const BFVector3 reference = guard ? mLook.mGlanceDirection : mLook.mLookDirection;
    const std::size_t count = IsCurrentBehaviorType(FollowBehavior::kType) ? kFront : kAll;
    const auto getTurn = [count](std::size_t ray) { // with kFront, rays 3 and 4 go to the other side
        return kStep * (count == kFront && ray > 2 ? float(ray) - float(count) : float(ray));
    };
    std::array<float, kAll> distances{};
    for (std::size_t ray = 0; ray < count; ++ray) {
        const BFVector3 direction = TurnLeft({reference.x, reference.y, 0}, getTurn(ray)).GetNormalized();
        BFRayCastResult hit;
        distances[ray] =
            BFSimScene::Get()->CastRay({mFeetPosition + OzeGameConstants::kUp * kEyes, direction}, hit,
                                       kRange, mSimHuman, kWallRay)
                ? hit.mDistance
                : kRange + 1;
        if (ray == 0 && distances[0] > kOpen && !guard) {
            return;
        }
    }
    const auto best =
        std::size_t(std::max_element(distances.begin(), distances.begin() + count) - distances.begin());
    const auto countOpen = [&](std::size_t step) { // consecutive open directions beside the best one
        std::size_t open = 0;
        while (open < count - 1 && distances[(best + (open + 1) * step) % count] >= kOpen) {
            ++open;
        }
        return open;
    };
    const std::size_t after = countOpen(1), before = countOpen(count - 1);
    float turn = getTurn(best), sweep = kSweepShare * kBFPi;
    if (after + before < count - 1) {
        const std::size_t width = before + 1 + after;
        turn = getTurn((best + count - before + width / 2) % count);
        turn -= guard && width % 2 == 0 ? kStep / 2 : 0;
        sweep = width == 1   ? kSweepShare * kStep
                : width <= 4 ? float(width - 1) * kStep * kSweepShare
                             : sweep;
    }
    const BFVector3 direction = KeepInFront(TurnLeft(reference, turn));
    if (guard) {
        guard->Set(mPosition + direction * kFarAway, direction, sweep);
    }
    if (mLook.mLookPriority <= AgentLook::kScan) {
        SetLookDirection(direction, AgentLook::kScan);
    }
}
