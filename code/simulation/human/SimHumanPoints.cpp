// World positions of parts of the body.
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/HumanTarget.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFSimRoom.h"

#include <algorithm>
#include <limits>

BFVector3 SimHuman::GetBonePoint(HumanBone bone) const
{
    const BonePlace* const place = mMixer ? mMixer->GetBonePlace(std::size_t(bone)) : nullptr;
    return GetPlace().TransformPoint(place ? place->translation
                                           : HumanTarget::GetBonePoint(bone, GetStance() != kStanding));
}

// Poses differ slightly between machines, so wounds are sent relative to their bone.
void SimHuman::WorldToPart(std::uint32_t bone, BFVector3& point, BFVector3& direction) const
{
    OzeSimController::WorldToPart(bone, point, direction);
    if (const BonePlace* const place = mMixer ? mMixer->GetBonePlace(bone & kBoneMask) : nullptr) {
        const BFQuaternion back = place->rotation.Conjugate();
        point = back.Rotate(point - place->translation);
        direction = back.Rotate(direction);
    }
}

void SimHuman::PartToWorld(std::uint32_t bone, BFVector3& point, BFVector3& direction) const
{
    if (const BonePlace* const place = mMixer ? mMixer->GetBonePlace(bone & kBoneMask) : nullptr) {
        point = place->translation + place->rotation.Rotate(point);
        direction = place->rotation.Rotate(direction);
    }
    OzeSimController::PartToWorld(bone, point, direction);
}

void SimHuman::UpdateCachedPoints()
{
    constexpr float kTowardsNeck = 0.6f;
    const BFVector3 chest = GetBonePoint(HumanBone::Chest);
    mPoints.mHead = GetBonePoint(HumanBone::Head);
    mPoints.mChest = chest + (GetBonePoint(HumanBone::Neck) - chest) * kTowardsNeck;
    mPoints.mPelvis = GetBonePoint(HumanBone::Stomach);
    UpdateViewPoint();
}

// The eyes are as high as the head but stay above the feet. Only while leaning do they follow it all the way.
void SimHuman::UpdateViewPoint()
{
    constexpr float kAboveHead = 0.084582f, kLeanTime = 0.2f;
    const bool isLeaning = (mState.mControls.mKeys & kPeekKeys) != 0;
    const float step = BFClockMgr::Get()->GetFrameTime() / kLeanTime;
    mView.mLean = std::clamp(mView.mLean + (isLeaning ? step : -step), 0.0f, 1.0f);
    if (const BonePlace* const head = mMixer ? mMixer->GetBonePlace(std::size_t(HumanBone::Head)) : nullptr) {
        const BFVector3& place = head->translation;
        mPoints.mEye =
            GetPlace().TransformPoint({place.x * mView.mLean, place.y * mView.mLean, place.z + kAboveHead});
    } else {
        mPoints.mEye = GetPosition() + OzeGameConstants::kUp * GetHeight();
    }
    mPoints.mEyeRoom = FindRoomAt(mPoints.mEye);
}

BFSimRoom* SimHuman::FindRoomAt(const BFVector3& point) const
{
    BFSimRoom* const room = GetRoom();
    const BFVector3 start = GetPosition() + OzeGameConstants::kUp * GetHeight();
    const BFSimPortal* const portal =
        room && !(start == point)
            ? room->FindFirstPortalCrossing(start, point, std::numeric_limits<float>::max())
            : nullptr;
    return portal ? portal->GetOtherRoom(room) : room;
}

BFVector3 SimHuman::GetMuzzlePoint() const
{
    return mHands.mWeaponNode ? mHands.mWeaponNode->GetWorld().position : GetViewPoint();
}

BFVector3 SimHuman::GetMuzzleDirection() const
{
    return mHands.mWeaponNode ? mHands.mWeaponNode->GetWorld().TransformVector(OzeGameConstants::kForward)
                              : OzeGameConstants::kUp.Cross(mState.mLife.mFacing);
}

BFVector3 SimHuman::GetWeaponPointWorld() const
{
    return IsNotPlayerControlled() ? GetMuzzlePoint() : GetViewPoint();
}

BFVector3 SimHuman::GetWeaponRay(const BFVector3& target) const
{
    constexpr float kBehind = 3;
    const BFVector3 muzzle = GetMuzzlePoint(), way = (target - muzzle).GetNormalized();
    return ClosestPointOnSegment({muzzle - way * kBehind, muzzle + way}, GetViewPoint());
}

BFVector3 SimHuman::GetEyeOffsetPoint(const BFQuaternion& orientation, const BFVector3& position, int side)
{
    constexpr BFVector3 kLeft{0.6901063f, 0.3297608f, 1.6605427f},
        kUpright{0.6593084f, 0.2007002f, 1.9010124f}, kRight{0.6838375f, -0.6323381f, 1.1390575f};
    return position + orientation.Rotate(side < 0 ? kLeft : side > 0 ? kRight : kUpright);
}

BFVector3 SimHuman::GetThrowPoint() const
{
    const std::uint16_t keys = mState.mControls.mKeys;
    const float side = keys & kKeyPeekLeft ? -1.0f : keys & kKeyPeekRight ? 1.0f : 0.0f;
    return GetLookFromPosition(side, GetStance() != kStanding);
}

BFVector3 SimHuman::GetLookFromPosition(float side, bool isCrouched) const
{
    constexpr BFVector3 kLeft{0.6803f, 0.3898f, 1.3204f}, kUpright{0.5398f, 0.2402f, 1.6935f},
        kRight{0.5118f, -0.5669f, 0.8940f};
    if (!isCrouched) {
        return GetEyeOffsetPoint(GetOrientation(), GetPosition(), side < 0 ? -1 : side > 0 ? 1 : 0);
    }
    return GetPosition() + GetOrientation().Rotate(side < 0 ? kLeft : side > 0 ? kRight : kUpright);
}

BFVector3 SimHuman::GetBodyPoint(int index) const
{
    return GetBonePoint(index == 0 ? HumanBone::Stomach : HumanBone::Head);
}

BFVector3 SimHuman::GetModelPoint(int index) const
{
    static constexpr HumanBone kBones[] = {HumanBone::RightUpperarm, HumanBone::LeftUpperarm,
                                           HumanBone::LeftHand, HumanBone::RightHand};
    return GetBonePoint(kBones[std::size_t(index) % std::size(kBones)]);
}
