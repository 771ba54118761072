#include "code/simulation/senses/Sight.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/human/Gesture.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr std::uint32_t kSightRay = 0x8886;
constexpr float kDenseSmoke = 0.75f;

} // namespace

Sight::Sight(const SimHuman& observer, const BFVector3& point)
    : mObserver(observer), mIsPeeking(observer.mState.mControls.mGesture == Gesture::kPeekLeft ||
                                      observer.mState.mControls.mGesture == Gesture::kPeekRight),
      mEye(observer.GetEyePoint()), mWay(point - mEye), mDistance(mWay.Length())
{
    if (mIsPeeking) {
        mEye += observer.mState.mLife.mFacing;
        mWay = point - mEye;
        mDistance = mWay.Length();
    }
}

float Sight::GetCosine() const
{
    const BFVector3 view = mObserver.GetViewDirection();
    return BFVector3{view.x, view.y, 0}.GetNormalized().Dot(BFVector3{mWay.x, mWay.y, 0}.GetNormalized());
}

float Sight::GetAttention() const
{
    constexpr float kClose = 3, kStraight = 0.7f, kAside = 0.2f, kLeast = 0.5f;
    if (mDistance < kClose || mIsPeeking) {
        return 1;
    }
    const float cosine = GetCosine();
    if (cosine < 0 || cosine > kStraight || mObserver.IsOfPlayersTeam()) {
        return cosine < 0 ? 0 : 1;
    }
    return cosine >= kAside ? cosine + 1 - kStraight : kLeast;
}

bool Sight::IsClear() const
{
    BFRayCastResult hit;
    return IsNearlyZero(mDistance) ||
           (!BFSimScene::Get()->CastRay({mEye, mWay / mDistance}, hit, mDistance, &mObserver, kSightRay) &&
            !OzeEffectsMgr::Get()->IsPointObscured(mEye, mEye + mWay, kDenseSmoke));
}
