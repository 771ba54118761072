// Lets a security camera see people, and players look through it.
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/FrameTurn.h"
#include "code/simulation/objects/SimSecurityCamera.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

FrameTurn sSightTest, sPhaseSync;

} // namespace

void SimSecurityCamera::Watch()
{
    constexpr float kAlarmDelay = 4;
    if (mCameraState == kSweeping && OzeStateMgr::Get()->IsMultiplayer()) {
        SendPhase();
    }
    if (mIsScripted || mCameraState > kSuspicious) {
        return;
    }
    const bool seesTarget = CanSeeTarget();
    if (seesTarget != (mCameraState == kSuspicious)) {
        RequestState(seesTarget ? kSuspicious : kSweeping);
    } else if (seesTarget && IsMissionPlayed() && BFClockMgr::Get()->GetTime() - mStateTime >= kAlarmDelay) {
        RequestState(kAlarmed);
    }
}

void SimSecurityCamera::SendPhase()
{
    constexpr float kInterval = 5;
    const float now = BFClockMgr::Get()->GetTime();
    if (now - mLastPhaseSync >= kInterval && sPhaseSync.Take(mLastPhaseSync)) {
        mLastPhaseSync = now;
        const auto phase = BFGameMessage::Create(kMsgSyncCameraSweep, GetObjectID(), now - mAnimationStart);
        phase->SetDestinationTeamMask1Except(kPlayersTeam, GetOwnerSlot());
        OzeMessageMgr::Get()->Post(*phase);
    }
}

bool SimSecurityCamera::CanSeeTarget()
{
    constexpr float kPause = 0.15f;
    const float now = BFClockMgr::Get()->GetTime();
    if (mIsBlind) {
        return false;
    }
    if (now - mLastSightCheck < kPause || !sSightTest.Take(mLastSightCheck)) {
        return mCameraState != kSweeping; // no change
    }
    mLastSightCheck = now;
    return std::ranges::any_of(OzeSimulationMgr::Get()->GetSimObjects(), [this](const auto& object) {
        const auto* const human = dynamic_cast<const SimHuman*>(object.Get());
        return human && CanSee(*human);
    });
}

bool SimSecurityCamera::IsWatcher(const SimHuman& human)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const OzeGameInfo& game = state.GetGameInfo();
    return state.IsMultiplayer() && game.mGameType != OzeGameInfo::kFreeForAll &&
           game.GetTeamOfSlot(human.GetControllerSlot()) == OzeGameInfo::kMercenaries;
}

bool SimSecurityCamera::CanSee(const SimHuman& human) const
{
    const BFVector3 eye = mHead->GetWorld().position, target = human.GetBodyPoint(1), way = target - eye;
    const bool isIntruder = human.mRole.mActorState == std::uint32_t(ActorSide::Corvale) && !IsWatcher(human);
    if (human.HasFlag(kOutOfWorld) || human.IsDead() || !isIntruder ||
        (mIgnoresDun && human.GetDisplayName() == "DUN") || way.Length() > OzeGameConstants::kCameraRange ||
        GetViewDirection().Dot(way.GetNormalized()) <= OzeGameConstants::kCameraCosine) {
        return false;
    }
    std::array<BFRayBatchEntry, 2> rays;
    rays[0].mEnd = target;
    rays[1].mEnd = human.GetBodyPoint(0);
    BFSimScene::Get()->CastRays(eye, rays, this, kLookRay);
    return std::ranges::any_of(
        rays, [&](const BFRayBatchEntry& ray) { return !ray.mIsHit || ray.mOwner == &human; });
}

// The motion sensor also shows nearby cameras and where they look.
void SimSecurityCamera::TellSensor() const
{
    const auto isFoundBy = [this](std::uint8_t player) {
        const SimHuman* const human =
            SimQueries::GetSimHumanFromID(OzeStateMgr::Get()->GetLocalPlayerObjectID(player));
        return human && human->mVision.mMode == HumanVision::kSpecial &&
               BFVector3::Distance(human->GetPosition(), GetPosition()) <= OzeGameConstants::kSensorRange;
    };
    if (mCameraState != kOff && IsMissionPlayed() && (isFoundBy(0) || isFoundBy(1))) {
        PostToLocalSlot(kMsgSensorCamera, GetObjectID());
    }
}

void SimSecurityCamera::EndViews()
{
    for (std::uint8_t player = 0; player < 2; ++player) {
        SimHuman* const human =
            SimQueries::GetSimHumanFromID(OzeStateMgr::Get()->GetLocalPlayerObjectID(player));
        if (human && human->mVision.mCamera == GetObjectID()) {
            human->mVision.mCamera = -1;
            // Players who aim can choose a camera, but don't look through it.
            if (human->mVision.mMode == HumanVision::kCamera) {
                PostToLocalSlot(kMsgToggleSpecialVision, human->GetObjectID(), true);
            }
        }
    }
}
