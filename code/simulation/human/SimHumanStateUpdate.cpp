#include "code/simulation/human/SimHumanStateUpdate.h"

#include "code/simulation/human/SimHumanState.h"
#include "common/code/core/BFMath.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFMessageIds.h"

namespace {

const SimHumanState* AsHumanState(const BFObjectState& state)
{
    return state.GetClassID() == SimHumanState::kClassID ? static_cast<const SimHumanState*>(&state)
                                                         : nullptr;
}

bool Differ(float a, float b)
{
    return !IsNearlyZero(a - b);
}

struct Difference {
    SimHumanStateUpdate::Part part;
    bool isThere;
};

} // namespace

std::uint16_t SimHumanStateUpdate::GetMessageID() const
{
    return kMsgHumanStateUpdate;
}

void SimHumanStateUpdate::Reset()
{
    BFObjectStateUpdate::Reset();
    mParts = 0;
    mIsKeyFrame = false;
}

bool SimHumanStateUpdate::Compute(const BFObjectState& now, const BFObjectState& before)
{
    Reset();
    const SimHumanState *const state = AsHumanState(now), *const last = AsHumanState(before);
    if (!state || !last) {
        return false;
    }
    SetObjectID(state->GetObjectID());
    mControls = state->mControls;
    const HumanControls &a = state->mControls, &b = last->mControls;
    const Difference differences[] = {
        {kEvents, a.mEvents != 0},
        {kPlace, true},
        {kAxes, Differ(a.mForwardAxis, b.mForwardAxis) || Differ(a.mSideAxis, b.mSideAxis)},
        {kThrow, (a.mEvents & kEventThrow) != 0},
        {kGesture, a.mGesture != b.mGesture},
        {kStance, (a.mEvents & kEventStance) != 0},
        {kKeys, a.mEvents == 0}, // repeats them, as the events that change them may come late
        {kAlertness, a.mAlertness != b.mAlertness},
        {kMotionRequest, (a.mEvents & kEventMotionRequest) != 0},
        {kActionTarget, (a.mEvents & kEventAction) != 0},
        {kSpeedFactor, Differ(a.mSpeedFactor, b.mSpeedFactor)},
    };
    for (const Difference& difference : differences) {
        mParts |= difference.isThere ? difference.part : 0;
    }
    // These changes are sent only once, so they must arrive, and in the same order as events.
    mIsKeyFrame = (mParts & (kEvents | kGesture | kAlertness | kSpeedFactor)) != 0;
    mStateTime = BFClockMgr::Get()->GetTime();
    mEventTime = mIsKeyFrame ? mStateTime : last->GetEventTime();
    return true;
}

bool SimHumanStateUpdate::Capture(const BFObjectState& state)
{
    Reset();
    const SimHumanState* const human = AsHumanState(state);
    if (!human) {
        return false;
    }
    SetObjectID(human->GetObjectID());
    mControls = human->mControls;
    mParts = std::uint16_t(kWhole | (mControls.mEvents != 0 ? kEvents : 0));
    MakeKeyFrame();
    mEventTime = mStateTime;
    return true;
}

bool SimHumanStateUpdate::ComputeForAgent(const HumanControls& wanted, const BFObjectState& state)
{
    Reset();
    const SimHumanState* const human = AsHumanState(state);
    if (!human) {
        return false;
    }
    SetObjectID(human->GetObjectID());
    const HumanControls& now = human->mControls;
    mControls = wanted;
    mControls.mBodyYaw = GetTurn(now.mBodyYaw, wanted.mBodyYaw);
    mControls.mAimYaw = GetTurn(now.mAimYaw, wanted.mAimYaw);
    mControls.mAimPitch = wanted.mAimPitch - now.mAimPitch;
    // Agents can put their weapon away, but always keep an item selected.
    const bool changesItem = wanted.mItem != now.mItem && wanted.mItem != HumanControls::kNoSlot;
    mControls.mWeapon = wanted.mWeapon != now.mWeapon ? wanted.mWeapon : HumanControls::kSameSlot;
    mControls.mItem = changesItem ? wanted.mItem : HumanControls::kSameSlot;
    if (wanted.mStance != now.mStance) {
        mControls.mEvents |= kEventStance;
    }
    if (wanted.mThrowKind != now.mThrowKind || !(wanted.mThrowPoint == now.mThrowPoint) ||
        !(wanted.mThrowDirection == now.mThrowDirection)) {
        mControls.mEvents |= kEventThrow;
    }
    const bool turns =
        Differ(mControls.mBodyYaw, 0) || Differ(mControls.mAimYaw, 0) || Differ(mControls.mAimPitch, 0);
    const Difference differences[] = {
        {kEvents, mControls.mEvents != 0},
        {kPlace, turns},
        {kAxes, Differ(wanted.mForwardAxis, now.mForwardAxis) || Differ(wanted.mSideAxis, now.mSideAxis)},
        {kGesture, wanted.mGesture != now.mGesture},
        {kAlertness, wanted.mAlertness != now.mAlertness},
        {kSpeedFactor, Differ(wanted.mSpeedFactor, now.mSpeedFactor)},
        {kSlots, mControls.mWeapon != HumanControls::kSameSlot || changesItem},
    };
    for (const Difference& difference : differences) {
        mParts |= difference.isThere ? difference.part : 0;
    }
    mStateTime = mEventTime = BFClockMgr::Get()->GetTime();
    return true;
}

void SimHumanStateUpdate::MakeKeyFrame()
{
    mIsKeyFrame = true;
    mStateTime = BFClockMgr::Get()->GetTime();
}

void SimHumanStateUpdate::ReplaceKeys(std::uint16_t held)
{
    if ((mControls.mEvents & (kEventKeysSet | kEventKeysCleared)) != 0) {
        mControls.NoteKeys(held & kHeldKeys, std::uint16_t(~held & kHeldKeys));
    }
}

bool SimHumanStateUpdate::FitsDelta(const BFObjectState& state, float seconds) const
{
    constexpr float kMostDistanceSquared = 15, kMostSpeed = 63.998046875f;
    const SimHumanState* const human = AsHumanState(state);
    const BFVector3 way = human ? mControls.mPosition - human->mControls.mPosition : BFVector3{};
    const float most = kMostSpeed * seconds;
    return human && way.LengthSquared() <= kMostDistanceSquared && std::abs(way.x) <= most &&
           std::abs(way.y) <= most && std::abs(way.z) <= most;
}

void SimHumanStateUpdate::ApplyTo(BFObjectState& state) const
{
    if (mParts == 0 || !AsHumanState(state)) {
        return;
    }
    auto& human = static_cast<SimHumanState&>(state);
    HumanControls& to = human.mControls;
    const HumanControls& from = mControls;
    const auto take = [this, &to, &from](Part part, const auto... fields) {
        if ((mParts & part) != 0) {
            ((to.*fields = from.*fields), ...);
        }
    };
    using C = HumanControls;
    if ((mParts & kEvents) != 0) {
        to.AddEvents(from);
    }
    take(kPlace, &C::mBodyYaw, &C::mAimYaw, &C::mAimPitch, &C::mPosition, &C::mRoom);
    take(kAxes, &C::mForwardAxis, &C::mSideAxis);
    take(kThrow, &C::mThrowKind, &C::mThrowPoint, &C::mThrowDirection);
    take(kGesture, &C::mGesture);
    take(kStance, &C::mStance);
    take(kSlots, &C::mWeapon, &C::mItem);
    take(kKeys, &C::mKeys);
    take(kDamage, &C::mDamage, &C::mIsStunned);
    take(kAlertness, &C::mAlertness);
    take(kMotionRequest, &C::mMotionRequest);
    take(kActionTarget, &C::mActionTarget);
    take(kSpeedFactor, &C::mSpeedFactor);
    human.SetTimes(mStateTime, mEventTime);
    human.UpdateFacing();
}
