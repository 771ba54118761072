#include "code/simulation/human/SimHumanState.h"

#include "code/simulation/DamageEvent.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanStateUpdate.h"
#include "common/code/core/BFMath.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

using S = SimHumanState;

struct SimHumanState::Row {
    std::uint16_t id;
    void (S::*method)(const BFGameMessage&);
};

const SimHumanState::Row SimHumanState::kRows[] = {
    {kMsgActionEvent, &S::HandleActionEvent},
    {kMsgSetBodyYaw, &S::HandleAngle},
    {kMsgSetAimYaw, &S::HandleAngle},
    {kMsgSetAimPitch, &S::HandleAngle},
    {kMsgSetFacing, &S::HandleDirection},
    {kMsgSetAim, &S::HandleDirection},
    {kMsgSetHeading, &S::HandleHeading},
    {kMsgSetPosition, &S::HandlePosition},
    {kMsgSetForwardAxis, &S::HandleAxis},
    {kMsgSetSideAxis, &S::HandleAxis},
    {kMsgSetSpeedFactor, &S::HandleAxis},
    {kMsgSetGesture, &S::HandleValue},
    {kMsgSetAlertness, &S::HandleValue},
    {kMsgSelectWeapon, &S::HandleSlot},
    {kMsgSelectItem, &S::HandleSlot},
    {kMsgDamage, &S::HandleDamage},
    {kMsgSetStunned, &S::HandleStun},
    {kMsgSetFireMode, &S::HandleFireMode},
    {kMsgSetStance, &S::HandleChoice},
    {kMsgSetMotionRequest, &S::HandleChoice},
    {kMsgRequestForward, &S::HandleKey},
    {kMsgRequestBackward, &S::HandleKey},
    {kMsgRequestLeft, &S::HandleKey},
    {kMsgRequestRight, &S::HandleKey},
    {kMsgRequestPeekLeft, &S::HandleKey},
    {kMsgRequestPeekRight, &S::HandleKey},
    {kMsgSetRopeState, &S::HandleKey},
    {kMsgRequestClimb, &S::HandleKey},
    {kMsgSetSpeed, &S::HandleSpeed},
    {kMsgRequestItemUse, &S::HandleSwitch},
    {kMsgRequestFire, &S::HandleSwitch},
    {kMsgRequestOpenDoor, &S::HandleSwitch},
    {kMsgRequestCloseDoor, &S::HandleSwitch},
    {kMsgRequestAction, &S::HandleAction},
    {kMsgRequestSwitchItem, &S::HandleRequest},
    {kMsgRequestSwitchWeapon, &S::HandleRequest},
    {kMsgItemFinished, &S::HandleRequest},
    {kMsgRequestReload, &S::HandleRequest},
    {kMsgThrowItem, &S::HandleThrow},
};

namespace {

template <class Row, std::size_t N> const Row& FindRow(const Row (&rows)[N], std::uint16_t id)
{
    return *std::ranges::find(rows, id, &Row::id);
}

bool IsFinite(float x)
{
    return std::isfinite(x);
}

bool IsFinite(const BFVector3& v)
{
    return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

// Rejects NaN and infinity, which other machines may send and which would spread to all results.
template <class Value> bool ReadFinite(const BFGameMessage& message, Value& value)
{
    std::int32_t id = -1;
    Value found{};
    if (!message.Get(0, id) || !message.Get(1, found) || !IsFinite(found)) {
        return message.Refuse();
    }
    value = found;
    return true;
}

} // namespace

SimHumanState::SimHumanState()
{
    Reset();
}

BFRef<BFObjectStateUpdate> SimHumanState::CreateUpdate() const
{
    return BFRef<BFObjectStateUpdate>::Take(new SimHumanStateUpdate);
}

void SimHumanState::Reset()
{
    const std::int32_t id = mObjectID;
    BFObjectState::Reset();
    mObjectID = id;
    mControls = {};
    mLife = {};
    mControls.mDamage.ResetCurrent();
    if (const BFSimScene* const scene = BFSimScene::Get()) {
        const BFBox& box = scene->GetWorldBox();
        mControls.mPosition = mControls.mThrowPoint = (box.min + box.max) * 0.5f;
    }
}

void SimHumanState::RegisterMessageHandlers(std::int32_t objectID)
{
    mObjectID = objectID;
    for (const Row& row : kRows) {
        BFGameObjectMgr::Instance()->RegisterMessageHandler(row.id, mObjectID,
                                                            BFMemberCallback(this, row.method));
    }
}

void SimHumanState::UnregisterMessageHandlers()
{
    for (const Row& row : kRows) {
        BFGameObjectMgr::Instance()->ReleaseHandlerChain(row.id, mObjectID);
    }
}

template <class... Values> void SimHumanState::Announce(HumanEvent event, const Values&... values) const
{
    PostToLocalSlot(kMsgActionEvent, mObjectID, std::int32_t(event), values...);
}

void SimHumanState::Touch()
{
    mStateTime = BFClockMgr::Get()->GetTime();
}

void SimHumanState::UpdateFacing()
{
    const HumanControls& c = mControls;
    mLife.mFacing = DirectionFromAngles(c.mBodyYaw);
    mLife.mAim = DirectionFromAngles(c.mAimYaw, c.mAimPitch);
}

void SimHumanState::HandleActionEvent(const BFGameMessage& message)
{
    HumanControls& c = mControls;
    std::int32_t event = 0;
    std::uint16_t keys = 0;
    if (!message.Get(1, event)) {
        message.Refuse();
        return;
    }
    switch (event) {
    case kEventThrow:
        message.Get(2, c.mThrowKind);
        message.Get(3, c.mThrowPoint);
        message.Get(4, c.mThrowDirection);
        break;
    case kEventKeysCleared:
        message.Get(2, keys);
        c.mKeys = std::uint16_t(c.mKeys & ~keys);
        c.mIsOnRope = c.mIsOnRope && c.IsClimbing();
        break;
    case kEventKeysSet:
        message.Get(2, keys);
        c.mKeys |= keys;
        break;
    case kEventStance:
        message.Get(2, c.mStance);
        break;
    case kEventAction:
        message.Get(2, c.mActionTarget);
        break;
    case kEventMotionRequest:
        message.Get(2, c.mMotionRequest);
        break;
    default:
        break;
    }
}

void SimHumanState::HandleAngle(const BFGameMessage& message)
{
    float angle = 0;
    if (!ReadFinite(message, angle)) {
        return;
    }
    if (message.GetID() == kMsgSetAimPitch) {
        mControls.mAimPitch = std::clamp(angle, -kMostPitch, kMostPitch);
    } else {
        (message.GetID() == kMsgSetBodyYaw ? mControls.mBodyYaw : mControls.mAimYaw) = WrapAngle(angle);
    }
    UpdateFacing();
    Touch();
}

void SimHumanState::HandleDirection(const BFGameMessage& message)
{
    BFVector3 direction;
    if (!ReadFinite(message, direction) || direction.IsZero()) {
        return;
    }
    direction.Normalize();
    const float yaw = YawOf(direction);
    if (message.GetID() == kMsgSetFacing) {
        mControls.mBodyYaw = yaw;
    } else {
        mControls.mAimYaw = yaw;
        mControls.mAimPitch = std::clamp(PitchOf(direction), -kMostPitch, kMostPitch);
    }
    UpdateFacing();
    Touch();
}

void SimHumanState::HandleHeading(const BFGameMessage& message)
{
    std::int32_t id = -1;
    float yaw = 0;
    if (message.Read(id, mLife.mIsLedByAI, yaw) && std::isfinite(yaw)) {
        mControls.mBodyYaw = mControls.mAimYaw = WrapAngle(yaw);
        mControls.mAimPitch = 0;
        mLife.mVelocity = {};
        UpdateFacing();
        Touch();
    }
}

void SimHumanState::HandlePosition(const BFGameMessage& message)
{
    if (ReadFinite(message, mControls.mPosition)) {
        message.Get(2, mControls.mRoom);
        Touch();
    }
}

void SimHumanState::HandleAxis(const BFGameMessage& message)
{
    HumanControls& c = mControls;
    ReadFinite(message, message.GetID() == kMsgSetForwardAxis ? c.mForwardAxis
                        : message.GetID() == kMsgSetSideAxis  ? c.mSideAxis
                                                              : c.mSpeedFactor);
    Touch();
}

void SimHumanState::HandleValue(const BFGameMessage& message)
{
    message.Get(1, message.GetID() == kMsgSetGesture ? mControls.mGesture : mControls.mAlertness);
    Touch();
}

void SimHumanState::HandleSlot(const BFGameMessage& message)
{
    message.Get(1, message.GetID() == kMsgSelectWeapon ? mControls.mWeapon : mControls.mItem);
}

void SimHumanState::HandleDamage(const BFGameMessage& message)
{
    DamageEvent event;
    if (!event.ReadFromMessage(message)) {
        return;
    }
    DamageModel& damage = mControls.mDamage;
    const std::int32_t amount = event.mInfo.mAmount;
    if (amount > 0 && !damage.mIsDead) {
        const auto location = std::size_t(DamageModel::BoneToDamageLocation(event.mInfo.mPart & kBoneMask));
        std::int8_t& left = damage.mCurrent.at(location);
        left = std::int8_t(std::max(left - amount, -128));
        damage.mIsWounded = true;
        damage.mIsDead = left <= 0;
    }
    damage.mIsDead |= (event.mInfo.mKind & kFatalDamage) != 0;
    Touch();
}

void SimHumanState::HandleStun(const BFGameMessage& message)
{
    message.Get(1, mControls.mIsStunned);
    if (mControls.mIsStunned) {
        message.Get(2, mLife.mStunStart);
        message.Get(3, mLife.mStunLength);
    }
    Touch();
}

void SimHumanState::HandleFireMode(const BFGameMessage& message)
{
    if (message.Get(1, mControls.mFireMode)) {
        mControls.NoteEvent(kEventFireMode, 0);
        Touch();
        Announce(kEventFireMode, mControls.mFireMode);
    }
}

void SimHumanState::HandleChoice(const BFGameMessage& message)
{
    const bool isStance = message.GetID() == kMsgSetStance;
    std::uint32_t& current = isStance ? mControls.mStance : mControls.mMotionRequest;
    const HumanEvent event = isStance ? kEventStance : kEventMotionRequest;
    std::uint32_t wanted = 0;
    if (!message.Get(1, wanted)) {
        message.Refuse();
        return;
    }
    mControls.NoteEvent(wanted != current ? event : 0, event);
    current = wanted;
    Touch();
    Announce(event, wanted);
}

void SimHumanState::HandleKey(const BFGameMessage& message)
{
    struct KeyRow {
        std::uint16_t id, key, opposite;
    };
    static constexpr KeyRow kKeys[] = {
        {kMsgRequestForward, kKeyForward, kKeyBackward},
        {kMsgRequestBackward, kKeyBackward, kKeyForward},
        {kMsgRequestLeft, kKeyLeft, kKeyRight},
        {kMsgRequestRight, kKeyRight, kKeyLeft},
        {kMsgRequestPeekLeft, kKeyPeekLeft, kKeyPeekRight},
        {kMsgRequestPeekRight, kKeyPeekRight, kKeyPeekLeft},
        {kMsgSetRopeState, kKeyClimb, 0},
        {kMsgRequestClimb, kKeyClimb, 0},
    };
    const KeyRow& row = FindRow(kKeys, message.GetID());
    HumanControls& c = mControls;
    bool isPressed = false;
    if (!message.Get(1, isPressed) || isPressed == ((c.mKeys & row.key) != 0)) {
        return;
    }
    if (row.key == kKeyClimb) {
        c.mIsOnRope = isPressed && row.id == kMsgSetRopeState;
    }
    if (isPressed) {
        const auto lifted = std::uint16_t(c.mKeys & row.opposite);
        c.NoteKeys(row.key, lifted);
        if (lifted != 0) {
            Announce(kEventKeysCleared, lifted);
        }
        Announce(kEventKeysSet, row.key);
        return;
    }
    c.NoteKeys(0, row.key);
    if (row.id == kMsgRequestClimb) {
        c.NoteEvent(c.mMotionRequest != 0 ? kEventMotionRequest : 0, kEventMotionRequest);
        c.mMotionRequest = 0;
        Announce(kEventMotionRequest, c.mMotionRequest);
    }
    Announce(kEventKeysCleared, row.key);
}

void SimHumanState::HandleSpeed(const BFGameMessage& message)
{
    std::uint32_t speed = 0;
    if (!message.Get(1, speed)) {
        message.Refuse();
        return;
    }
    const auto wanted = std::uint16_t(speed & kSpeedKeys);
    const auto current = std::uint16_t(mControls.mKeys & kSpeedKeys);
    if (wanted != current) {
        mControls.NoteKeys(wanted, current);
        Touch();
        Announce(kEventKeysCleared, current);
        Announce(kEventKeysSet, wanted);
    }
}

void SimHumanState::HandleSwitch(const BFGameMessage& message)
{
    struct SwitchRow {
        std::uint16_t id;
        HumanEvent on, off;
    };
    static constexpr SwitchRow kSwitches[] = {
        {kMsgRequestItemUse, kEventUseItem, kEventReleaseItem},
        {kMsgRequestFire, kEventFire, kEventStopFire},
        {kMsgRequestOpenDoor, kEventOpenDoor, kEventStopOpening},
        {kMsgRequestCloseDoor, kEventCloseDoor, kEventStopClosing},
    };
    const SwitchRow& row = FindRow(kSwitches, message.GetID());
    bool isOn = false;
    if (message.Get(1, isOn)) {
        mControls.NoteEvent(isOn ? row.on : row.off, isOn ? row.off : row.on);
        Announce(isOn ? row.on : row.off);
    }
}

void SimHumanState::HandleAction(const BFGameMessage& message)
{
    bool isPressed = false;
    std::int32_t target = -1;
    if (!message.Get(1, isPressed)) {
        return;
    }
    message.Get(2, target);
    if (isPressed) {
        mControls.NoteEvent(kEventAction, kEventStopAction);
        Announce(kEventAction, target);
    } else {
        mControls.NoteEvent(kEventStopAction, kEventAction);
        Announce(kEventStopAction);
    }
}

void SimHumanState::HandleRequest(const BFGameMessage& message)
{
    struct RequestRow {
        std::uint16_t id;
        HumanEvent event;
    };
    static constexpr RequestRow kRequests[] = {
        {kMsgRequestSwitchItem, kEventSwitchItem},
        {kMsgRequestSwitchWeapon, kEventSwitchWeapon},
        {kMsgItemFinished, kEventItemFinished},
        {kMsgRequestReload, kEventReload},
    };
    const RequestRow& row = FindRow(kRequests, message.GetID());
    mControls.NoteEvent(row.event, 0);
    Announce(row.event);
}

void SimHumanState::HandleThrow(const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint32_t kind = 0;
    BFVector3 point, direction;
    if (message.Read(id, kind, point, direction) && IsFinite(point) && IsFinite(direction)) {
        mControls.NoteEvent(kEventThrow, 0);
        Touch();
        Announce(kEventThrow, std::int32_t(kind), point, direction);
    }
}
