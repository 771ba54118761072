#include "code/simulation/objects/HelicopterGun.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/OzeSimController.h"
#include "code/simulation/SimShots.h"
#include "common/code/core/BFRandom.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <utility>

namespace {

// Only for show: a shot draws a tracer and leaves a mark, but does no damage.
void FireShot(const BFVector3& muzzle, const BFVector3& direction, const OzeSimController& helicopter)
{
    constexpr float kClear = 1.75f, kRange = 500; // kClear: from the muzzle to outside the helicopter
    const BFVector3 start = muzzle + kClear * direction;
    BFRayCastResult hit;
    const bool isHit = BFSimScene::Get()->CastRay({start, direction}, hit, kRange, &helicopter, kShotRay);
    OzeEffectsMgr::Get()->FireTracer(start, isHit ? hit.mPoint : start + kRange * direction);
    if (isHit && hit.mRoom) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgImpactDecal, hit.mPoint, hit.mNormal,
                               SimShots::GetImpactFlags(hit));
    }
}

} // namespace

void HelicopterGun::Find(BFGroupNode& model)
{
    mNode = model.FindGroupByPrefix("minigun");
    if (mNode) {
        mMuzzleOffset = {};
        mNode->GetHelperPointPosition("muzzle", mMuzzleOffset);
        mRestRotation = mNode->GetOrientation();
    }
}

void HelicopterGun::Start()
{
    if (mNode && !mIsFiring) {
        mIsFiring = true;
        mLastShotTime = BFClockMgr::Get()->GetTime();
        StartEffects();
    }
}

void HelicopterGun::StartEffects()
{
    constexpr int kEndless = 10000000;
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    effects.StartWeaponMuzzleFlash(*mNode,
                                   {.size = 2, .period = 0.1f, .count = kEndless, .position = mMuzzleOffset});
    effects.EjectMinigunShells(*mNode, {}, nullptr);
}

void HelicopterGun::Stop()
{
    mIsFiring = mHasTarget = false;
    if (mNode) {
        OzeEffectsMgr::Get()->StopWeaponMuzzleFlash(*mNode, true);
        OzeEffectsMgr::Get()->GetEffects().StopOn(*mNode);
        mNode->SetOrientation(mRestRotation);
        mNode->UpdateTransform();
    }
}

void HelicopterGun::Aim(const BFVector3& target)
{
    mTargetPoint = target;
    mHasTarget = true;
}

void HelicopterGun::Update(const OzeSimController& helicopter, const BFXformObject& body)
{
    if (mNode && mHasTarget) {
        Turn(body);
    }
    if (mNode && mIsFiring) {
        if (std::exchange(mLacksEffects, false)) {
            StartEffects();
        }
        Fire(helicopter);
    }
}

void HelicopterGun::Turn(const BFXformObject& body)
{
    const BFVector3 way =
        body.GetWorld().ToLocalVector(mTargetPoint - mNode->GetWorld().position).GetNormalized();
    const BFVector3 level = BFVector3(way.x, way.y, 0).GetNormalized();
    if (level.IsZero()) {
        return;
    }
    BFQuaternion pitch, yaw;
    pitch.SetFromTwoVectors(level, way);
    yaw.SetFromTwoVectors(OzeGameConstants::kForward, level);
    mNode->SetOrientation(pitch * yaw);
    mNode->UpdateTransform();
}

void HelicopterGun::Fire(const OzeSimController& helicopter)
{
    constexpr float kInterval = 0.1f, kSpread = 0.0874887f; // tangent of 5 degrees
    const float now = BFClockMgr::Get()->GetTime();
    float elapsed = now - mLastShotTime;
    if (elapsed < kInterval) {
        return;
    }
    mLastShotTime = now;
    const BFTransform& place = mNode->GetWorld();
    BFRandom& random = BFRandom::GetShared();
    for (; elapsed >= 0; elapsed -= kInterval) {
        const float up = random.GetFloatInRange(-kSpread, kSpread);
        const BFVector3 local = {1, random.GetFloatInRange(-kSpread, kSpread), up};
        FireShot(place.TransformPoint(mMuzzleOffset), place.TransformVector(local).GetNormalized(),
                 helicopter);
    }
}

void HelicopterGun::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mIsFiring);
    WriteBytes(out, mLastShotTime);
    WriteBytes(out, mHasTarget);
    WriteBytes(out, mTargetPoint);
}

void HelicopterGun::ReadBin(std::istream& in)
{
    Stop();
    mIsFiring = mLacksEffects = ReadBytes<std::uint8_t>(in);
    ReadBytes<float>(in); // time of the last shot; unused, as firing restarts
    mLastShotTime = BFClockMgr::Get()->GetTime();
    mHasTarget = ReadBytes<std::uint8_t>(in);
    ReadFinite(in, mTargetPoint);
}
